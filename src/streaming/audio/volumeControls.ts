import { computed, makeAutoObservable } from "mobx";

import { AEC_FILTER } from "#common/filters.ts";
import type { MonitoringType } from "#common/sound.ts";
import { isCaptureDeviceSource, isMediaDeviceSource } from "#common/sourceKinds.ts";
import { type DeviceKind, SourceType } from "#common/sources.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { VolControl } from "#streaming/sdk/models/volControl.ts";
import { loginId, sendTrace } from "#streaming/sdk/usageReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { soundRecordOf } from "#streaming/state/soundRecord.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import {
  SOUND_FILTER_FIELDS,
  type SoundChange,
  type SoundFilterSetting,
  type SoundRecord,
} from "#windows/messages/sounds.ts";

const FILTER_NAME = "Orvessa直播音频滤镜";

/**
 * One control for each sound of the programme: made when the engine hears a source, gone with it. The
 * footer shows the default devices, the mixer window all.
 */
export class VolumeControls {
  constructor() {
    makeAutoObservable(this, { list: computed }, { autoBind: true, deep: false });
  }

  /** Every sound as it is now. */
  get list(): readonly SoundRecord[] {
    return this.#controls.map(soundRecordOf);
  }

  /** The host speaks, and nobody hears him; who has chosen no microphone knows it. */
  get isMicrophoneMissed(): boolean {
    return this.#controls.some(({ source, muted }) => source.isLost && !muted);
  }

  /** The text names the source when it is not given. */
  createVolControlByUuid(text: string, given?: Source): void {
    const streamSdk = startedEngine();
    const { uuid = "" } = (safeJsonParse(text) ?? {}) as { uuid?: string };
    const source = given ?? streamSdk.getSourceByUuid(uuid);
    if (!source) {
      rendererLogger.info("[streaming]createVolControlByUuid source not found");
      return;
    }
    if (streamSdk.volControls.some(({ sourceUuid }) => sourceUuid === source.uuid)) return;
    const control = new VolControl(source);
    if (!source.filterOf(AEC_FILTER) && isMediaDeviceSource(control.sourceType))
      source.createFilter(AEC_FILTER, FILTER_NAME);
    control.sourceUuid = source.uuid;
    if (control.sourceType === SourceType.AUDIO_INPUT) streamSdk.volControls.unshift(control);
    else streamSdk.volControls.push(control);
    control.onInvalid(() => {
      streamSdk.volControls.remove(control);
    });
  }

  /** At 0 the sound is muted. */
  setVolume(uuid: string, volume: number): void {
    const control = this.#find(uuid);
    if (!control) return;
    control.setVolume(volume);
    control.setMuted(volume <= 0);
    this.report("mlVolControl", { name: control.name, volume: `'${volume}'` });
  }

  /** Without a wish each is turned round. What can be heard again is heard: at 0 it would stay silent. */
  toggleMuted(uuids: readonly string[], wish?: boolean): void {
    if (uuids.length === 0) return;
    for (const uuid of uuids) {
      const control = this.#find(uuid);
      if (!control) continue;
      const muted = wish ?? !control.muted;
      control.setMuted(muted);
      const { info } = control.toJs();
      if (!muted && info?.volume === 0) control.setVolume(info.volume_maximum ?? 100);
      this.report("mlVolControl", { name: control.name, muted: `'${muted}'` });
    }
    rendererLogger.info("[Volcontrol]toggleMuted", uuids, wish);
  }

  /** What another window has changed. What it does not name stays as it is. */
  change({ uuid, ...change }: SoundChange & { readonly uuid: string }): void {
    const control = this.#find(uuid);
    if (!control) return;
    rendererLogger.info("[Volcontrol]updateVolumeInfo", uuid, JSON.stringify(change));
    for (const [name, read, set] of changes) {
      const wanted = read(change);
      if (wanted === undefined || wanted === read(control.toJs())) continue;
      set(control, wanted as never);
      this.report("mlVolControlDetail", { name: control.name, [name]: `'${String(wanted)}'` });
    }
  }

  /** The noise suppression and gain of a source that has them. */
  changeFilter(uuid: string, type: SoundFilterSetting, setting: object): void {
    const control = this.#find(uuid);
    const filter = control?.getNativeSourceInstance().filterOf(AEC_FILTER);
    if (!control || !filter || !isMediaDeviceSource(control.sourceType)) return;
    filter.adopt(setting);
    const property = soundRecordOf(control)[SOUND_FILTER_FIELDS[type]];
    this.report("mlVolControlDetail", {
      name: property?.name,
      [SOUND_FILTER_FIELDS[type].replace("FilterProperty", "")]: `'${String(property?.value)}'`,
    });
  }

  /** What helps a voice spoils music: microphones are heard as they are. */
  endVoiceCare(): void {
    const plain = { ANS_AI_ENABLE: false, ANS_MODE: 0, AGC_ADPTIVE: false, AGC_COMPRESSION_DB: 0 };
    for (const control of this.#controls) {
      if (!isCaptureDeviceSource(control.sourceType)) continue;
      control.getNativeSourceInstance().filterOf(AEC_FILTER)?.change(plain);
    }
  }

  chooseDevice(uuid: string, deviceId: string): void {
    this.#find(uuid)?.setDefaultSystemDevice(deviceId);
  }

  /** The service sets the default devices from afar. */
  applyRemote(kind: DeviceKind, { volume, muted }: { volume?: number; muted?: boolean }): void {
    const row = this.list.find((each) => each.isDefaultDevice && each.type === kind);
    if (!row) return;
    if (volume !== undefined) this.setVolume(row.uuid, volume);
    if (muted !== undefined) this.toggleMuted([row.uuid], muted);
  }

  /** 0 to 10, of the sound that is heard now. */
  levelOf(uuid: string): number {
    return Math.ceil(10 * (this.#find(uuid)?.getVolLevels().peakHold ?? 0));
  }

  get #controls(): VolControl[] {
    return rootStore().streaming.streamSdk?.volControls ?? [];
  }

  #find(uuid: string): VolControl | undefined {
    return this.#controls.find((control) => control.uuid === uuid);
  }

  report(event: string, details: object): void {
    const { streamSdk, currentLiveDetail: live } = rootStore().streaming;
    if (streamSdk)
      sendTrace(streamSdk, event, { user_id: loginId(), live_id: live?.id, ...details });
  }
}

type Change<Value> = readonly [
  reportedAs: string,
  read: (change: SoundChange) => Value | undefined,
  set: (control: VolControl, value: Value) => void,
];
const change = <Value>(...each: Change<Value>) => each;

/** In the order in which they are carried out: a sound is silenced before anything else. */
const changes = [
  change(
    "muted",
    ({ muted }) => muted,
    (control, value) => control.setMuted(value),
  ),
  change(
    "volume",
    ({ info }) => info?.volume,
    (control, value) => control.setVolume(value),
  ),
  change(
    "isForceMono",
    ({ isForceMono }) => isForceMono,
    (control, value) => control.setForceMono(value),
  ),
  change(
    "useDeviceTiming",
    ({ useDeviceTiming }) => useDeviceTiming,
    (control, value) => control.setUseDeviceTiming(value),
  ),
  change(
    "audioMonitoring",
    ({ audioMonitoring }) => audioMonitoring?.monitor_value as MonitoringType | undefined,
    (control, value) => control.setMonitoringType(value),
  ),
  change(
    "syncOffset",
    ({ syncOffset }) => syncOffset?.cur_sync,
    (control, value) => control.setSyncOffset(value),
  ),
  change(
    "balance",
    ({ balance }) => balance?.balance,
    (control, value) => control.setBalance(value),
  ),
] as const;

/** The window has one. */
export const volumeControls = new VolumeControls();
