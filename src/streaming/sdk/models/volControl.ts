/*
 * Presents one mixer channel as a MobX model over a native bridge. MobX cannot see inside the
 * bridge, so most getters reach it through the computed `sound`, which also reads the programme's
 * record and the running devices and so gives observers something to depend on. Setters write to
 * the bridge and store nothing here; most then log the value read back. The filter properties are
 * the exception: they are kept in this object as observable references until a newer one is handed
 * in. `toJs` gathers all this into one plain object.
 */
import { compareShallow, computed, makeObservable, observableRef } from "mobx";

import type { MonitoringType } from "#common/sound.ts";
import { type DeviceKind, SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { VolControlBridge } from "#streaming/sdk/bridge/volControlBridge.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { programme, running } from "#streaming/sdk/programme.ts";
import type { SoundDevice } from "#windows/messages/sounds.ts";

/**
 * One channel of the mixer. It lives as long as its source, and what it tells of the sound is read from the
 * programme: whoever shows it follows every change, wherever that was made.
 */
export class VolControl {
  readonly bridge: VolControlBridge;
  /** The source's own. */
  readonly uuid: string;
  sourceUuid = "";
  type: DeviceKind | undefined;
  sourceType: SourceType | undefined;
  readonly source: Source;
  /** What the mixer last read of the source's sound filter. */
  dumpEnableFilterProperty: Property | undefined = undefined;
  ansModeFilterProperty: Property | undefined = undefined;
  ansAiEnableFilterProperty: Property | undefined = undefined;
  agcCompressionFilterProperty: Property | undefined = undefined;
  agcAdptiveFilterProperty: Property | undefined = undefined;
  readonly onInvalidCallback: (() => void)[] = [];

  /**
   * With `endsWithSource` false no invalidation callback is registered, so this object neither
   * runs the `onInvalid` listeners nor releases the bridge.
   */
  constructor(source: Source, endsWithSource = true) {
    this.bridge = new VolControlBridge(source.uuid);
    this.uuid = this.bridge.GetUUID() ?? "";
    this.source = source;
    // This and `sourceType` are read once here and are not observable, so a later change in the
    // bridge does not reach them.
    this.type = this.bridge.GetIconType();
    this.sourceType = this.bridge.GetSourceType();
    // `sound` is named as a type argument because it is private. `observableRef` tracks only the
    // replacement of a property object: changing a field inside one notifies nobody.
    makeObservable<VolControl, "sound">(this, {
      sound: computed({ equals: compareShallow }),
      dumpEnableFilterProperty: observableRef,
      ansModeFilterProperty: observableRef,
      ansAiEnableFilterProperty: observableRef,
      agcCompressionFilterProperty: observableRef,
      agcAdptiveFilterProperty: observableRef,
    });
    if (endsWithSource) {
      // Listeners run before the release, so they can still read this channel through the bridge.
      this.bridge.SetInvaluedInvokeCallback(() => {
        for (const callback of this.onInvalidCallback) callback();
        this.bridge.Release();
      });
    }
  }

  /** Another one whenever the bridge has something else to tell. */
  private get sound() {
    // The bridge is the same object each time; `record` and `devices` are what differ. The shallow
    // comparison treats a new result with the same three values as unchanged, so observers run
    // again only when one of them is replaced.
    const { bridge, uuid } = this;
    return { bridge, record: programme().sources[uuid], devices: running().devices };
  }

  get name(): string {
    return this.sound.bridge.GetVolName() ?? "";
  }

  get muted(): boolean {
    return this.sound.bridge.GetMuted() ?? false;
  }

  get volumeInfo() {
    return this.sound.bridge.GetVolume();
  }

  /**
   * Goes to the bridge directly, not through `sound`, so reading it subscribes an observer to
   * nothing; fresh levels need another call.
   */
  get volumeLevels() {
    return this.bridge.GetVolLevels();
  }

  get syncOffset() {
    return this.sound.bridge.GetSyncOffset();
  }

  get balance() {
    return this.sound.bridge.GetBalance();
  }

  get audioMonitoring() {
    return this.sound.bridge.GetMonitoringType();
  }

  get isForceMono(): boolean {
    return this.sound.bridge.IsForceMono() ?? false;
  }

  get useDeviceTiming(): boolean {
    return this.sound.bridge.GetUseDeviceTiming() ?? false;
  }

  get isDefaultDevice(): boolean {
    return this.sound.bridge.IsDefaultDevice() ?? false;
  }

  /** Nobody is heard by this microphone: it is not there, or the host has chosen none. */
  get isLost(): boolean {
    // Read before `source.isLost` can cut the expression short, so an observer depends on `sound`
    // in either case. A device of "none" counts only for AUDIO_INPUT; without a record it does not
    // count at all.
    const isNone = this.sound.record?.sound.device === "none";
    return this.source.isLost || (isNone && this.sourceType === SourceType.AUDIO_INPUT);
  }

  get availableDeviceList(): SoundDevice[] {
    return this.getDeviceList();
  }

  /**
   * The log line reads the volume back from the bridge, so it shows what the bridge now reports,
   * not the argument.
   */
  setVolume(volume: number): void {
    this.bridge.SetVolume(volume);
    rendererLogger.info("volumeInfo", this.volumeInfo);
  }

  setForceMono(mono: boolean): void {
    this.bridge.ForceMono(mono);
    rendererLogger.info("forceMono", this.isForceMono);
  }

  setUseDeviceTiming(use: boolean): void {
    this.bridge.SetUseDeviceTiming(use);
    rendererLogger.info("setUseDeviceTiming", this.useDeviceTiming);
  }

  setSyncOffset(offset: number): void {
    this.bridge.SetSyncOffset(offset);
    rendererLogger.info("syncOffset", this.syncOffset);
  }

  setBalance(balance: number): void {
    this.bridge.SetBalance(balance);
    rendererLogger.info("balance", this.balance);
  }

  setMonitoringType(type: MonitoringType): void {
    this.bridge.SetMonitoringType(type);
    rendererLogger.info("audioMonitoring", this.audioMonitoring);
  }

  setMuted(muted: boolean): void {
    this.bridge.SetMuted(muted);
  }

  /**
   * Unlike `muted`, this is untracked and passes on undefined when the bridge gives no answer.
   */
  getMuted(): boolean | undefined {
    return this.bridge.GetMuted();
  }

  /** These keep what they have when there is nothing new. */
  setAnsModeFilterProperty(property: Property | undefined): void {
    // Passing undefined therefore cannot clear a stored property. The four setters below work the
    // same way.
    this.ansModeFilterProperty = property ?? this.ansModeFilterProperty;
  }

  setAnsAiEnableFilterProperty(property: Property | undefined): void {
    this.ansAiEnableFilterProperty = property ?? this.ansAiEnableFilterProperty;
  }

  setDumpEnableFilterProperty(property: Property | undefined): void {
    this.dumpEnableFilterProperty = property ?? this.dumpEnableFilterProperty;
  }

  setAgcCompressionFilterProperty(property: Property | undefined): void {
    this.agcCompressionFilterProperty = property ?? this.agcCompressionFilterProperty;
  }

  setAgcAdptiveFilterProperty(property: Property | undefined): void {
    this.agcAdptiveFilterProperty = property ?? this.agcAdptiveFilterProperty;
  }

  /**
   * There is no way to unsubscribe, and a callback added twice runs twice.
   */
  onInvalid(callback: () => void): void {
    this.onInvalidCallback.push(callback);
  }

  getVolLevels() {
    return this.bridge.GetVolLevels();
  }

  getDeviceList(): SoundDevice[] {
    // The bridge answers with JSON text of properties, and the choices of the one named
    // "device_id" become the list. With value "b" and choices "a" and "b", two entries result and
    // only the second is selected. If that property or its choices are absent, the list is empty.
    const properties = safeJsonParse(this.sound.bridge.GetDeviceList()) as Property[] | undefined;
    const device = properties?.find(({ name }) => name === "device_id");
    return (device?.combo_list ?? []).map(({ name, value }) => ({
      deviceId: textOf(value),
      deviceName: name,
      selected: isSameString(value, device?.value),
    }));
  }

  setDefaultSystemDevice(deviceId: string): void {
    this.bridge.ChangeDevice(deviceId);
  }

  /**
   * Returns the `Source` model given to the constructor, not a `NativeSource`.
   */
  getNativeSourceInstance(): Source {
    return this.source;
  }

  /** As the mixer window gets it. */
  toJs() {
    // Reading the getters here makes an observer that calls `toJs` depend on `sound` and on the
    // five filter properties. `level` is only as fresh as the call.
    return {
      uuid: this.uuid,
      name: this.name.replace(INVISIBLE_SOURCE_MARK, ""),
      muted: this.muted,
      type: this.type,
      sourceType: this.sourceType,
      info: this.volumeInfo,
      level: this.volumeLevels,
      syncOffset: this.syncOffset,
      balance: this.balance,
      audioMonitoring: this.audioMonitoring,
      isForceMono: this.isForceMono,
      useDeviceTiming: this.useDeviceTiming,
      isDefaultDevice: this.isDefaultDevice,
      isLost: this.isLost,
      availableDeviceList: this.availableDeviceList,
      dumpEnableFilterProperty: this.dumpEnableFilterProperty,
      ansModeFilterProperty: this.ansModeFilterProperty,
      ansAiEnableFilterProperty: this.ansAiEnableFilterProperty,
      agcCompressionFilterProperty: this.agcCompressionFilterProperty,
      agcAdptiveFilterProperty: this.agcAdptiveFilterProperty,
    };
  }
}
