import { makeAutoObservable } from "mobx";

import { AEC_FILTER } from "#common/filters/filterTypes.ts";
import type { DeviceKind } from "#common/sources/deviceKind.ts";
import { SourceType } from "#common/sources/sourceType.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { WindowType } from "#common/windows/windowType.ts";
import type { Source } from "#engine/models/source.ts";
import { VolControl } from "#engine/models/volControl.ts";
import { loginId, sendTrace } from "#engine/usageReports.ts";
import { host } from "#platform/desktop/page/host.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { isMediaDeviceSource } from "#renderer/base/sourceKinds.ts";
import { readAudioFilter } from "#streaming/audio/audioFilter.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

export type VolControlSnapshot = ReturnType<VolControl["toJs"]>;

const FILTER_NAME = "Orvessa直播音频滤镜";

/**
 * One control for each sound of the programme: made when the engine hears a source, gone with it. The
 * footer shows the default devices; the mixer window hears of every change.
 */
export class VolumeControls {
  rows: readonly VolControlSnapshot[] = [];
  /** Of the open mixer window; -1 until it has said that it is there. */
  mixerWindowId = -1;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** The text names the source when it is not given. */
  createVolControlByUuid(text: string, given?: Source): void {
    const engine = rootStore().streaming.streamSdk;
    const { uuid = "" } = (safeJsonParse(text) ?? {}) as { uuid?: string };
    const source = given ?? engine?.getSourceByUuid(uuid);
    if (!engine || !source) {
      rendererLogger.info("[streaming]createVolControlByUuid source not found");
      return;
    }
    if (engine.volControls.some(({ sourceUuid }) => sourceUuid === source.uuid)) return;
    const control = new VolControl(source);
    const hasFilter = source.filters.some(({ type }) => type === AEC_FILTER);
    if (!hasFilter && isMediaDeviceSource(control.sourceType))
      source.createFilter(AEC_FILTER, FILTER_NAME);
    for (const filter of source.filters)
      if (filter.type === AEC_FILTER) readAudioFilter(control, filter);
    control.sourceUuid = source.uuid;
    if (control.sourceType === SourceType.AUDIO_INPUT) engine.volControls.unshift(control);
    else engine.volControls.push(control);
    control.onInvalid(() => this.#forget(control));
    this.#refresh();
  }

  /** All values were changed elsewhere. */
  reload(): void {
    for (const control of this.#controls) control.loadMediaSetting();
    if (this.#controls.length > 0) this.#refresh();
  }

  /** While the slider moves only the strip follows; `commit` sets it. At 0 the sound is muted. */
  onVolumeChange(volume: number, uuid: string, commit: boolean): void {
    const control = this.#find(uuid);
    if (!control) return;
    const muted = volume <= 0;
    this.rows = this.rows.map((row) =>
      row.uuid === uuid ? { ...row, muted, info: { ...row.info, volume } } : row,
    );
    if (!commit) return;
    control.setVolume(volume);
    control.setMuted(muted);
    this.#report({ name: control.name, volume: `'${volume}'` });
    this.tellMixer(IpcChannel.EVENT_UPDATE_VOLUME_STATUS, this.#list());
  }

  /** Without a wish each is turned round. */
  toggleMuted(uuids: readonly string[], wish?: boolean): void {
    if (uuids.length === 0) return;
    for (const uuid of uuids) {
      const control = this.#find(uuid);
      if (!control) continue;
      const muted = wish ?? !control.muted;
      control.setMuted(muted);
      this.rows = this.rows.map((row) => (row.uuid === uuid ? { ...row, muted } : row));
      this.#report({ name: control.name, muted: `'${muted}'` });
    }
    rendererLogger.info("[Volcontrol]toggleMuted", uuids, wish);
    this.tellMixer(IpcChannel.EVENT_UPDATE_VOLUME_STATUS, this.#list());
  }

  toggleMutedByVolControlIconType(kinds: readonly DeviceKind[], muted: boolean): void {
    const meant = this.#controls.filter(({ type }) => type !== undefined && kinds.includes(type));
    this.toggleMuted(
      meant.map(({ uuid }) => uuid),
      muted,
    );
  }

  /** The service sets the default devices from afar. */
  applyRemote(kind: DeviceKind, { volume, muted }: { volume?: number; muted?: boolean }): void {
    const row = this.rows.find((each) => each.isDefaultDevice && each.type === kind);
    if (!row) return;
    if (volume !== undefined) this.onVolumeChange(volume, row.uuid, true);
    if (muted !== undefined) this.toggleMuted([row.uuid], muted);
  }

  /** 0 to 10, of the sound that is heard now. */
  levelOf(uuid: string): number {
    return Math.ceil(10 * (this.#find(uuid)?.getVolLevels().peakHold ?? 0));
  }

  tellMixer(event: string, payload: unknown): void {
    if (this.mixerWindowId < 0) return;
    host.post(IpcChannel.SEND_TO_WINDOW_BY_ID, {
      targetId: this.mixerWindowId,
      targetType: WindowType.VOLCONTROL_DETAIL,
      fromId: rootStore().streaming.currentWebContentId,
      event,
      payload,
    });
  }

  get #controls(): VolControl[] {
    return rootStore().streaming.streamSdk?.volControls ?? [];
  }

  #find(uuid: string): VolControl | undefined {
    return this.#controls.find((control) => control.uuid === uuid);
  }

  #list(): readonly VolControlSnapshot[] {
    return this.#controls.map((control) => control.toJs());
  }

  #refresh(): void {
    this.rows = this.#list();
    this.tellMixer(IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST, this.rows);
  }

  #forget(control: VolControl): void {
    const controls = this.#controls;
    const index = controls.indexOf(control);
    if (index < 0) return;
    controls.splice(index, 1);
    this.rows = this.rows.filter(({ uuid }) => uuid !== control.uuid);
    this.tellMixer(IpcChannel.EVENT_VOLUME_INFO_DELETED, { uuid: control.uuid });
  }

  #report(details: object): void {
    const { streamSdk, currentLiveDetail } = rootStore().streaming;
    if (streamSdk)
      sendTrace(streamSdk, "mlVolControl", {
        user_id: loginId(),
        live_id: currentLiveDetail?.id,
        ...details,
      });
  }
}

/** The window has one. */
export const volumeControls = new VolumeControls();
