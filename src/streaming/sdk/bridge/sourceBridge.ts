/*
 * Wraps a source of the engine for the models that show it, and keeps their callbacks apart. Plain
 * operations and most callbacks come from the table; recording and the lower-case methods are
 * written out. Each callback is filed in the shared registry under an owner, made from the
 * source's uuid, and a key that the caller adds. One native source can stand behind several
 * bridges, so letting go of one bridge must not silence the others.
 */
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import { client } from "#platform/media/client/pageClient.ts";
import {
  type Callback,
  callbackRegistry,
  type CallbackOptions,
} from "#streaming/sdk/bridge/callbackRegistry.ts";
import { bridgeOver, type NativeBridge } from "#streaming/sdk/bridge/nativeBridge.ts";

/**
 * From the name of each registering operation to the type it is called back under. The table and
 * the cleanup both read it, so a callback added here is also forgotten on release.
 */
const callbacks = {
  SetMediaPosCallBack: NativeCallbackType.INPUT_MEDIA_POS,
  SetMediaStateCallBack: NativeCallbackType.INPUT_MEDIA,
  SetImageCallBack: NativeCallbackType.INPUT_IMAGE,
  SetCameraConnectCallBack: NativeCallbackType.CAMERA_CONNECT,
  SetMobileCameraCallBack: NativeCallbackType.MOBILE_CAMERA_CALLBACK,
  SetSelectCallBack: NativeCallbackType.SOURCE_SELECTED,
} as const;
/**
 * Recording is registered by StartRecord and not by the table, so its type is added by hand.
 */
const callbackTypes = [...Object.values(callbacks), NativeCallbackType.VIDEO_RECORD];

const SourceOperations = bridgeOver<NativeSource>()(
  {
    forward: [
      "GetWidth",
      "GetHeigh",
      "KeepPlace",
      "SetLocalSaved",
      "GetLocalSaved",
      "SetEnding",
      "SetScalFilter",
      "SetDeInterlaceMode",
      "SetDeInterlaceFieldOrder",
      "GetDefaultKeyValueSettings",
      "GetSourceProperty",
      "GetSettings",
      "SetSettings",
      "Visible",
      "IsMissing",
      "Transition",
      "RefreshDevice",
      "SetUneditable",
      "Uneditable",
      "Locked",
      "Order",
      "SetOrder",
      "Name",
      "InputType",
      "AddFilter",
      "RemoveFilter",
      "Type",
      "MediaNext",
      "MediaPrevious",
      "MediaRestart",
      "MediaPlay",
      "MediaPause",
      "MediaStop",
      "MediaSetTime",
      "MediaGetState",
      "SetMonitoringType",
      "GetSourceFps",
      "GetUUID",
    ],
    callbacks,
    parsed: ["SetMediaStateCallBack", "SetImageCallBack"],
    absent: ["SetInputCameraConnectCallBack", "StartDetect", "StopDetect"],
  },
  callbackOwnerOf,
);

interface MediaCallbackKey {
  readonly key: string;
  readonly type: string | NativeCallbackType;
}

export class SourceBridge extends SourceOperations {
  readonly type: string;
  /** Only the placeholder around a volume control is not. */
  readonly visible: boolean;
  /** For its model's own callbacks: each scene that shows a source has a model of it. */
  readonly modelKey = crypto.randomUUID();

  constructor(type: SourceType | undefined, name = "", settings = "", native?: NativeSource) {
    // Worked out in locals because `this` cannot be used before super.
    const isPlaceholder = isSameString(type, SourceType.MOCKED_VOLCONTROL_SOURCE);
    const isNew = !native && type !== undefined && !isPlaceholder;
    // A new source is made only for a known type that is no placeholder and comes without a native
    // source. Otherwise the given one is kept, and if there is none, operations on the bridge do
    // nothing.
    super(isNew ? client.newSource(type, name, settings) : native);
    this.type = textOf(type);
    this.visible = !isPlaceholder;
  }

  /** By reference: the same source once more. */
  DuplicateSource(value: boolean, byReference = false): NativeSource | undefined {
    // Either flag is enough: (false, true) reaches the engine as true.
    return this.nativeIns?.DuplicateSource(byReference || value);
  }

  setSettings(json: string) {
    return this.SetSettings(json);
  }

  setVisible(visible: boolean): void {
    this.nativeIns?.SetVisible(visible);
  }

  setLocked(locked: boolean): void {
    this.nativeIns?.SetLocked(locked);
  }

  setSelected(selected: boolean): void {
    this.nativeIns?.SetSelect(selected);
  }

  moveOrder(move: Parameters<NativeSource["MoveOrder"]>[0]): void {
    this.nativeIns?.MoveOrder(move);
  }

  setName(name: string): void {
    this.nativeIns?.SetName(name);
  }

  getName(): string | undefined {
    return this.Name();
  }

  onPropertyButtonClick(name: string): void {
    this.nativeIns?.ClickPropertyBtn(name);
  }

  /**
   * Pass `modelKey` as the key in the options if forgetModel is to end this callback; it looks for
   * exactly that key.
   */
  onSelect(callback: Callback, options?: CallbackOptions): void {
    this.SetSelectCallBack(callback, options);
  }

  /**
   * The table's registering passes on only the function and its key, while recording also takes a
   * kind and a JSON text. So the key is built here in the same way, which lets the same cleanup
   * find it.
   */
  StartRecord(kind: number, json: string, callback: Callback, options: CallbackOptions = {}) {
    const type = NativeCallbackType.VIDEO_RECORD;
    const key = callbackRegistry.generateKey(options.key, type, callbackOwnerOf(this));
    callbackRegistry.registerCallback(callback, { ...options, key });
    this.nativeIns?.StartRecord(kind, json, callback, key);
  }

  GetUuidForNativeCallback(): string {
    return callbackOwnerOf(this);
  }

  /** A key is given as its text, or as what it is made of. */
  UnsetMediaCallBack(uuid: string, list: readonly (string | MediaCallbackKey)[]): void {
    // For an entry given in parts, the uuid must be the owner's as GetUuidForNativeCallback
    // returns it, or the key will not match the registered one. Texts are used as they are.
    const keys = list.map((entry) =>
      typeof entry === "string" ? entry : callbackRegistry.generateKey(entry.key, entry.type, uuid),
    );
    callbackRegistry.removeCallbacks(keys);
    this.nativeIns?.UnsetMediaCallBack(keys);
  }

  Release(): void {
    // Must come before the check below, which asks whether the source still answers after this
    // release. If it does, only this model's callbacks end; if not, those of every model under the
    // same owner do.
    this.nativeIns?.Release();
    // another scene may still show it and go on listening
    if (this.InputType() !== undefined) this.forgetModel();
    else callbackRegistry.removeCallbacksByUuid(callbackOwnerOf(this), false, callbackTypes);
  }

  /** Only the model's own callbacks end; the source lives on. */
  forgetModel(): void {
    const owner = callbackOwnerOf(this);
    // One key for each type, whether or not it was registered; removing an unknown key does
    // nothing. Callbacks of other models carry another modelKey and stay.
    callbackRegistry.removeCallbacks(
      callbackTypes.map((type) => callbackRegistry.generateKey(this.modelKey, type, owner)),
    );
  }
}

/** The placeholder around a volume control hears nothing of what its source does. */
function callbackOwnerOf(bridge: NativeBridge<NativeSource>): string {
  const uuid = bridge.nativeIns?.GetUUID() ?? "";
  // For uuid "u1" a placeholder's owner is the mark, an underscore and "u1". Deliveries for "u1"
  // therefore miss its callbacks, and its release leaves those of the real source in place.
  return bridge instanceof SourceBridge && !bridge.visible
    ? `${INVISIBLE_SOURCE_MARK}_${uuid}`
    : uuid;
}
