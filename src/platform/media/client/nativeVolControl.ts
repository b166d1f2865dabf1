/*
 * Gives the mixer a handle on the sound of one source. Reads take the sound from the mirror's
 * programme and writes send back the one changed field, with numbers held within their range; the
 * moving levels come from a separate Levels object. Many getters answer in JSON text that carries
 * the allowed range or the choices beside the value, so that a control can be drawn from one call.
 */
import { clamp } from "lodash-es";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { MonitoringType } from "#common/sound.ts";
import { isSource, kindOf } from "#common/sourceKinds.ts";
import { DeviceKind, SourceType } from "#common/sources.ts";
import type { Levels } from "#platform/media/client/levels.ts";
import { type Connection, NativeObject } from "#platform/media/client/nativeObject.ts";
import { choice, deviceChoice } from "#platform/media/client/property.ts";
import { plainSound, type Sound, type Uuid } from "#platform/media/programme/programme.ts";

/**
 * Sent whole as monitor_item; each type is a value that SetMonitoringType takes back.
 */
const monitoringTexts = [
  { type: MonitoringType.MONITOR_OFF, desc: "关闭监听" },
  { type: MonitoringType.MONITOR_ONLY, desc: "仅监听（输出静音）" },
  { type: MonitoringType.MONITOR_AND_OUTPUT, desc: "监听并输出" },
];
/** Milliseconds by which a sound can be late. It cannot come before it was heard. */
const LATEST = 2000;

/** The sound of a source; its uuid is the source's. */
export class NativeVolControl extends NativeObject {
  readonly #levels: Levels;

  constructor(connection: Connection, source: Uuid, levels: Levels) {
    super(connection, source);
    this.#levels = levels;
  }

  /**
   * Once the source is gone this is plainSound, so a control that outlives it still reads usable
   * values.
   */
  get #sound(): Sound {
    return this.programme.sources[this.uuid]?.sound ?? plainSound;
  }

  #set(sound: Partial<Sound>): void {
    this.mirror.apply({ do: "setSound", source: this.uuid, sound });
  }

  GetVolName(): string {
    return this.programme.sources[this.uuid]?.name ?? "";
  }

  GetSourceType(): SourceType | undefined {
    return this.programme.sources[this.uuid]?.type;
  }

  GetIconType(): DeviceKind {
    return kindOf(this.GetSourceType())?.device ?? DeviceKind.AUDIO;
  }

  IsDefaultDevice(): boolean {
    return this.programme.sources[this.uuid]?.isDefaultDevice ?? false;
  }

  GetVolume(): string {
    const { volume } = this.#sound;
    // The range told here is the one SetVolume clamps to; change both together.
    return JSON.stringify({ volume, volume_minimum: 0, volume_maximum: 100 });
  }

  SetVolume(volume: number): void {
    // Values outside are pulled to the nearest end: 130 is stored as 100 and -5 as 0.
    this.#set({ volume: clamp(volume, 0, 100) });
  }

  /** 0 to 1; holding and falling are reckoned where the sound is. */
  GetVolLevels(): string {
    const [peak, peakHold] = this.#levels.of(this.uuid);
    return JSON.stringify({ peak, peakHold });
  }

  GetMuted(): boolean {
    return this.#sound.muted;
  }

  SetMuted(muted: boolean): void {
    this.#set({ muted });
  }

  GetSyncOffset(): string {
    const cur_sync = this.#sound.syncOffset;
    // The maximum and the clamp in SetSyncOffset share LATEST, so an offset of 2500 is stored as
    // 2000 and a negative one as 0.
    return JSON.stringify({ cur_sync, minimum: 0, maximum: LATEST });
  }

  SetSyncOffset(offset: number): void {
    this.#set({ syncOffset: clamp(offset, 0, LATEST) });
  }

  /** 0 left, 100 right. */
  GetBalance(): string {
    const { balance } = this.#sound;
    return JSON.stringify({ balance, minimum: 0, maximum: 100 });
  }

  SetBalance(balance: number): void {
    this.#set({ balance: clamp(balance, 0, 100) });
  }

  GetMonitoringType(): string {
    const { monitoring } = this.#sound;
    return JSON.stringify({ monitor_value: monitoring, monitor_item: monitoringTexts });
  }

  SetMonitoringType(monitoring: MonitoringType): void {
    this.#set({ monitoring });
  }

  IsForceMono(): boolean {
    return this.#sound.mono;
  }

  ForceMono(mono: boolean): void {
    this.#set({ mono });
  }

  GetUseDeviceTiming(): boolean {
    return this.#sound.useDeviceTiming;
  }

  SetUseDeviceTiming(useDeviceTiming: boolean): void {
    this.#set({ useDeviceTiming });
  }

  /** A property list with the one property "device_id"; empty for a sound without a device. */
  GetDeviceList(): string {
    const { microphones } = this.mirror.state.running.devices;
    const type = this.GetSourceType();
    if (!isSource(type, "sound")) return "[]";
    // Just the input lists its microphones. Any other sound source is offered "none" and "default"
    // alone.
    const isInput = type === SourceType.AUDIO_INPUT;
    const devices = isInput ? microphones.map(deviceChoice) : []; // the desktop is heard as a whole
    const none = ["none", "None"] as const;
    // a machine without a microphone has no choice, whatever was chosen
    if (isInput && devices.length === 0)
      return JSON.stringify([choice("device_id", "设备", "none", [none])]);
    // The fixed choices come before the devices: with two microphones the list has four entries,
    // in the order none, default, first, second.
    const offered = [none, ["default", "默认"], ...devices] as const;
    return JSON.stringify([choice("device_id", "设备", this.#sound.device, offered)]);
  }

  ChangeDevice(device: string): void {
    this.#set({ device });
  }

  SetInvaluedInvokeCallback(_: unknown, key: string): void {
    const { callbacks } = this.connection;
    // Registered under the source's uuid, which is what the delivery names when the sound is gone.
    callbacks.register(NativeCallbackType.INVALUED_VOLUME_INVOKE, this.uuid, key);
  }

  /** The sound belongs to its source and ends with it. */
  Release(): void {}
}
