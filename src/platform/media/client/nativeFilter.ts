/*
 * Gives a page a handle on one filter of the shared programme. Reads look the filter up by its
 * uuid each time and writes go out as operations through the connection's mirror, so the handle
 * keeps no settings of its own. New settings, lasting or meanwhile, first have their names matched
 * to those the filter's type knows; lasting changes to the beauty filter may then put whole groups
 * of other settings back to their defaults. Property lists and defaults are worked out from the
 * type.
 */
import { mapKeys } from "lodash-es";

import { BEAUTY_FILTER, GREEN_SCREEN_FILTER } from "#common/filters.ts";
import {
  BODY_BEAUTY_ITEMS,
  FACE_BEAUTY_ITEMS,
  LEG_START,
  LEG_WAY_PREFIX,
  LEG_WAYS,
} from "#common/looks.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { filterProperties } from "#platform/media/client/filterProperties.ts";
import { type Connection, NativeObject, settingsIn } from "#platform/media/client/nativeObject.ts";
import { defaultsOf, withValues } from "#platform/media/client/property.ts";
import type { Ending, Filter, Settings, Uuid } from "#platform/media/programme/programme.ts";

/** By the filter's own codes for what its callback carries. */
const callbackTypes = [
  NativeCallbackType.FILTER_YQ_CALLBACK,
  NativeCallbackType.FILTER_BIZEDATA_CALLBACK,
  NativeCallbackType.FILTER_CHROMA_KEY_CALLBACK,
];

/**
 * An item without a subTypeField gives its propertyName twice. That does no harm, as #resetBy
 * turns the names into the keys of one object.
 */
const faceNames = Object.values(FACE_BEAUTY_ITEMS)
  .flat()
  .flatMap(({ propertyName, subTypeField }) => [propertyName, subTypeField ?? propertyName]);
/**
 * #resetBy looks up a default for each of these by name, so a name that the beauty filter's
 * properties lack would be sent as undefined.
 */
const bodyNames = [
  ...BODY_BEAUTY_ITEMS.map(({ data }) => data.propertyName),
  "LongLegType",
  ...Object.values(LEG_WAYS).map((way) => `${LEG_WAY_PREFIX}${way}`),
  LEG_START,
  "SegmentlongLegInfo",
];
/** Settings whose change puts others back to their defaults. */
const resets: Readonly<Record<string, readonly string[]>> = {
  resetPyxoBeautyCount: faceNames,
  "isOpenSkinBeauty.isResetSkinBeauty": faceNames,
  "isOpenFaceShape.isResetFaceShape": faceNames,
  resetBeautyBodyCount: bodyNames,
  "isOpenBeautyBody.isResetBeautyBody": bodyNames,
};

export class NativeFilter extends NativeObject {
  static create(connection: Connection, type: string, name: string): NativeFilter {
    const uuid = crypto.randomUUID();
    // Other types, and a green screen with no defaults on the connection, are created without a
    // settings key at all.
    const settings = type === GREEN_SCREEN_FILTER ? connection.greenScreenDefaults : undefined;
    connection.mirror.apply({
      do: "createFilter",
      uuid,
      type,
      name,
      ...(settings && { settings }),
    });
    return new NativeFilter(connection, uuid);
  }

  /**
   * Undefined once the programme has no such filter; the readers below then fall back to an empty
   * text, no settings or not visible.
   */
  get #filter(): Filter | undefined {
    return this.programme.filters[this.uuid];
  }

  GetName(): string {
    return this.#filter?.name ?? "";
  }

  /** The id of its kind. */
  Id(): string {
    return this.#filter?.type ?? "";
  }

  GetProperty(): string {
    const { type = "", settings = {} } = this.#filter ?? {};
    return JSON.stringify(withValues(filterProperties(type), settings));
  }

  GetDefaultKeyValueSettings(): string {
    return JSON.stringify(defaultsOf(filterProperties(this.Id())));
  }

  GetSettings(): string {
    return JSON.stringify(this.#filter?.settings ?? {});
  }

  SetSettings(json: string): void {
    this.change(settingsIn(json));
  }

  /** The other settings stay. */
  change(changes: Settings): void {
    // Names are settled before #resetBy runs, because it finds both the stored value and the reset
    // group by name.
    const settings = this.#withOwnNames(changes);
    const defaults = this.Id() === BEAUTY_FILTER ? this.#resetBy(settings) : {};
    // The given settings are spread last and win over the defaults. When one call changes
    // resetPyxoBeautyCount and also sets a face setting to 30, that one ends at 30 and the other
    // face settings at their defaults.
    this.mirror.apply({
      do: "setFilter",
      filter: this.uuid,
      settings: { ...defaults, ...settings },
    });
  }

  /** Viewers see these in place of its own until that end, or until one of them is set. */
  SetMeanwhile(json: string, ending: Ending): void {
    // Unlike change, this never calls #resetBy: a reset name in here leaves the other settings as
    // they are.
    const settings = this.#withOwnNames(settingsIn(json));
    this.mirror.apply({ do: "setMeanwhile", filter: this.uuid, meanwhile: { settings, ending } });
  }

  SetVisible(visible: boolean): void {
    this.mirror.apply({ do: "setFilter", filter: this.uuid, visible });
  }

  Visible(): boolean {
    return this.#filter?.visible ?? false;
  }

  /** 0 up, 1 down in the order of work. */
  MoveOrder(direction: number): void {
    this.mirror.apply({ do: "moveFilter", filter: this.uuid, by: direction === 0 ? -1 : 1 });
  }

  RegisterFilterCallback(code: number, _: unknown, key: string): void {
    // The code is an index, so 0, 1 and 2 find a type; with another, such as 3 or -1, nothing is
    // registered.
    const type = callbackTypes[code];
    if (type !== undefined) this.connection.callbacks.register(type, this.uuid, key);
  }

  /** Each source has filters of its own, also on a camera that several share: nothing is tied. */
  BindSource(_source: Uuid, _type: string): void {}
  UnBindSource(_source: Uuid): void {}

  SetFilterCallbackData(_request: string): string {
    return "";
  }

  /** Every page can have a source's picture from the engine itself (livePicture.ts). */
  SetFilterSharedMemoryEnable(_code: number, _enable: boolean, _area: string) {
    return { ret: true, error_msg: "" };
  }

  Release(): void {
    this.mirror.apply({ do: "releaseFilter", filter: this.uuid });
  }

  /** Editors may name a variant by its path: "ThinFace.thinFaceType". */
  #withOwnNames(settings: Settings): Settings {
    const own = new Set(filterProperties(this.Id()).map(({ name }) => name));
    return mapKeys(settings, (_, name) => {
      // "ThinFace.thinFaceType" gives "thinFaceType". Without a dot lastIndexOf is -1, so the
      // slice starts at 0 and keeps the whole name.
      const last = name.slice(name.lastIndexOf(".") + 1);
      // A full name that the filter knows, dots included, is kept, and so is one it knows in
      // neither form. If two names end up the same, the later value wins.
      return !own.has(name) && own.has(last) ? last : name;
    });
  }

  /**
   * A reset is set off by a value that differs from the stored one, not by its being sent. With
   * resetBeautyBodyCount stored as 3, sending 3 again resets nothing, while 4 resets the body
   * settings. This must therefore run before the change is applied.
   */
  #resetBy(settings: Settings): Settings {
    const before = this.#filter?.settings ?? {};
    const names = Object.keys(settings)
      .filter((name) => settings[name] !== before[name])
      .flatMap((name) => resets[name] ?? []);
    const defaults = defaultsOf(filterProperties(BEAUTY_FILTER));
    return Object.fromEntries(names.map((name) => [name, defaults[name]]));
  }
}
