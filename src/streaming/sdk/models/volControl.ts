import type { MonitoringType } from "#common/sound.ts";
import { type DeviceKind, type SourceType, INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { Property } from "#platform/media/client/property.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  type Balance,
  type Monitoring,
  type SyncOffset,
  VolControlBridge,
  type VolumeInfo,
  type VolumeLevels,
} from "#streaming/sdk/bridge/volControlBridge.ts";
import type { Source } from "#streaming/sdk/models/source.ts";

interface VolumeDevice {
  readonly deviceId: string;
  readonly deviceName: string;
  selected: boolean;
}

/** One channel of the mixer. It lives as long as its source. */
export class VolControl {
  readonly bridge: VolControlBridge;
  /** The source's own. */
  readonly uuid: string;
  sourceUuid = "";
  name: string;
  muted = false;
  type: DeviceKind | undefined;
  sourceType: SourceType | undefined;
  volumeInfo: VolumeInfo = {};
  volumeLevels: VolumeLevels = {};
  syncOffset: SyncOffset = {};
  balance: Balance = {};
  audioMonitoring: Monitoring = {};
  isForceMono = false;
  useDeviceTiming = false;
  isDefaultDevice = false;
  availableDeviceList: VolumeDevice[] = [];
  readonly source: Source;
  /** What the mixer last read of the source's sound filter. */
  dumpEnableFilterProperty: Property | undefined;
  ansModeFilterProperty: Property | undefined;
  ansAiEnableFilterProperty: Property | undefined;
  agcCompressionFilterProperty: Property | undefined;
  agcAdptiveFilterProperty: Property | undefined;
  readonly onInvalidCallback: (() => void)[] = [];

  constructor(source: Source, endsWithSource = true) {
    this.bridge = new VolControlBridge(source.uuid);
    this.uuid = this.bridge.GetUUID() ?? "";
    this.name = this.bridge.GetVolName() ?? "";
    this.source = source;
    this.loadMediaSetting();
    if (endsWithSource) {
      this.bridge.SetInvaluedInvokeCallback(() => {
        for (const callback of this.onInvalidCallback) callback();
        this.bridge.Release();
      });
    }
  }

  loadMediaSetting(): void {
    const { bridge } = this;
    this.muted = bridge.GetMuted() ?? false;
    this.type = bridge.GetIconType();
    this.sourceType = bridge.GetSourceType();
    this.volumeInfo = bridge.GetVolume();
    this.volumeLevels = bridge.GetVolLevels();
    this.syncOffset = bridge.GetSyncOffset();
    this.balance = bridge.GetBalance();
    this.audioMonitoring = bridge.GetMonitoringType();
    this.isForceMono = bridge.IsForceMono() ?? false;
    this.useDeviceTiming = bridge.GetUseDeviceTiming() ?? false;
    this.isDefaultDevice = bridge.IsDefaultDevice() ?? false;
    this.availableDeviceList = this.getDeviceList();
  }

  setVolume(volume: number): void {
    this.bridge.SetVolume(volume);
    this.volumeInfo = this.bridge.GetVolume();
    rendererLogger.info("volumeInfo", this.volumeInfo);
  }

  setForceMono(mono: boolean): void {
    this.bridge.ForceMono(mono);
    this.isForceMono = this.bridge.IsForceMono() ?? false;
    rendererLogger.info("forceMono", this.isForceMono);
  }

  setUseDeviceTiming(use: boolean): void {
    this.bridge.SetUseDeviceTiming(use);
    this.useDeviceTiming = this.bridge.GetUseDeviceTiming() ?? false;
    rendererLogger.info("setUseDeviceTiming", this.useDeviceTiming);
  }

  setSyncOffset(offset: number): void {
    this.bridge.SetSyncOffset(offset);
    this.syncOffset = this.bridge.GetSyncOffset();
    rendererLogger.info("syncOffset", this.syncOffset);
  }

  setBalance(balance: number): void {
    this.bridge.SetBalance(balance);
    this.balance = this.bridge.GetBalance();
    rendererLogger.info("balance", this.balance);
  }

  setMonitoringType(type: MonitoringType): void {
    this.bridge.SetMonitoringType(type);
    this.audioMonitoring = this.bridge.GetMonitoringType();
    rendererLogger.info("audioMonitoring", this.audioMonitoring);
  }

  setMuted(muted: boolean): void {
    this.bridge.SetMuted(muted);
    this.muted = muted;
  }

  getMuted(): boolean | undefined {
    return this.bridge.GetMuted();
  }

  /** These keep what they have when there is nothing new. */
  setAnsModeFilterProperty(property: Property | undefined): void {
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

  onInvalid(callback: () => void): void {
    this.onInvalidCallback.push(callback);
  }

  getVolLevels(): VolumeLevels {
    return this.bridge.GetVolLevels();
  }

  getDeviceList(): VolumeDevice[] {
    const properties = safeJsonParse(this.bridge.GetDeviceList()) as Property[] | undefined;
    const device = properties?.find(({ name }) => name === "device_id");
    return (device?.combo_list ?? []).map(({ name, value }) => ({
      deviceId: textOf(value),
      deviceName: name,
      selected: isSameString(value, device?.value),
    }));
  }

  setDefaultSystemDevice(deviceId: string): void {
    for (const device of this.availableDeviceList) device.selected = device.deviceId === deviceId;
    this.bridge.ChangeDevice(deviceId);
  }

  getNativeSourceInstance(): Source {
    return this.source;
  }

  /** As the mixer window gets it. */
  toJs() {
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
      availableDeviceList: this.availableDeviceList,
      dumpEnableFilterProperty: this.dumpEnableFilterProperty,
      ansModeFilterProperty: this.ansModeFilterProperty,
      ansAiEnableFilterProperty: this.ansAiEnableFilterProperty,
      agcCompressionFilterProperty: this.agcCompressionFilterProperty,
      agcAdptiveFilterProperty: this.agcAdptiveFilterProperty,
    };
  }
}
