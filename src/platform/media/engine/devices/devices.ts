import { activityOf } from "#platform/media/engine/devices/activity.ts";
import { CameraDevice } from "#platform/media/engine/devices/camera.ts";
import { CarouselDevice } from "#platform/media/engine/devices/carousel.ts";
import { DesktopSoundDevice } from "#platform/media/engine/devices/desktopSound.ts";
import type { Device, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { GuestDevice } from "#platform/media/engine/devices/guest.ts";
import { MicrophoneDevice } from "#platform/media/engine/devices/microphone.ts";
import { PlayerDevice } from "#platform/media/engine/devices/player.ts";
import { ScreenDevice } from "#platform/media/engine/devices/screen.ts";
import { SharedCaptures } from "#platform/media/engine/devices/sharedCaptures.ts";
import { StandInDevice } from "#platform/media/engine/devices/standIn.ts";
import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import { type DeviceName, makerOf } from "#platform/media/engine/makers.ts";
import type { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { careOf } from "#platform/media/engine/sound/soundCare.ts";
import type { Programme, Uuid } from "#platform/media/programme/programme.ts";
import { settingsOf } from "#platform/media/programme/settingValues.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";

const devices: Readonly<
  Record<DeviceName, (tools: DeviceTools, captures: SharedCaptures) => Device>
> = {
  camera: (tools, captures) => new CameraDevice(tools, captures),
  screen: (tools, captures) => new ScreenDevice(tools, captures),
  player: (tools) => new PlayerDevice(tools),
  carousel: (tools) => new CarouselDevice(tools),
  standIn: (tools) => new StandInDevice(tools),
  guest: (tools) => new GuestDevice(tools),
  microphone: (tools) => new MicrophoneDevice(tools),
  desktopSound: (tools) => new DesktopSoundDevice(tools),
};

/** What the devices have to tell, and where their pictures go. */
export type DeviceSurroundings = Omit<
  DeviceTools,
  "source" | "left" | "showFeed" | "event" | "facts"
> & {
  feedOf(feedOf: Readonly<Record<Uuid, string>>): void;
  event(source: Uuid, ...event: Parameters<DeviceTools["event"]>): void;
  facts(source: Uuid, ...facts: Parameters<DeviceTools["facts"]>): void;
};

/** Opens the devices that the programme needs, and closes them when it needs them no longer. */
export class Devices {
  readonly #surroundings: DeviceSurroundings;
  readonly #mixer: Mixer;
  readonly #captures: SharedCaptures;
  readonly #open = new Map<Uuid, Device>();
  readonly #feeds = new Map<Uuid, string>();
  #programme: Programme | undefined;
  #isInCall = false;

  constructor(surroundings: DeviceSurroundings) {
    this.#surroundings = surroundings;
    this.#mixer = surroundings.mixer;
    const { openFeed, closeFeed } = surroundings;
    this.#captures = new SharedCaptures(openFeed, closeFeed);
  }

  /**
   * `set`: sources that got settings, whether or not any value differs. `left`: of what plays, where the engine
   * before this one has left it.
   */
  update(
    programme: Programme,
    set: ReadonlySet<Uuid>,
    left: Readonly<Record<Uuid, LeftOff>> = {},
  ): void {
    this.#programme = programme;
    const isInCall = this.#isInCall;
    const { inUse, shown, heard, besideLive } = activityOf(programme);
    const { fps, audioChannels } = streamFormat(programme.stream);
    for (const [uuid, device] of this.#open)
      if (!inUse.has(uuid) || !programme.sources[uuid]) {
        this.#open.delete(uuid);
        device.close();
        this.#mixer.remove(uuid);
      }
    for (const uuid of inUse) {
      const source = programme.sources[uuid];
      const name = makerOf(source).device;
      if (!source || !name) continue;
      let device = this.#open.get(uuid);
      const isNew = !device;
      device ??= devices[name](this.#toolsFor(uuid, left[uuid]), this.#captures);
      this.#open.set(uuid, device);
      const filters = source.filters.flatMap((filter) => programme.filters[filter] ?? []);
      const whole = { ...source, settings: settingsOf(source) };
      const seen = { isShown: shown.has(uuid), isBesideLive: besideLive.has(uuid) };
      device.update({ source: whole, filters, fps, ...seen, isInCall }, isNew || set.has(uuid));
      const sound = { ...source.sound, mono: source.sound.mono || audioChannels === 1 };
      this.#mixer.set(uuid, sound, heard.has(uuid), careOf(filters));
    }
  }

  setCall(isInCall: boolean): void {
    if (isInCall === this.#isInCall) return;
    this.#isInCall = isInCall;
    if (this.#programme) this.update(this.#programme, new Set());
  }

  /** Microphones, as `EngineRequest` names them. */
  gone(names: readonly string[]): void {
    for (const device of this.#open.values()) device.gone?.(names);
  }

  get(source: Uuid): Device | undefined {
    return this.#open.get(source);
  }

  #toolsFor(source: Uuid, left: LeftOff | undefined): DeviceTools {
    const { mixer, openFeed, closeFeed, playable, feedOf, event, facts } = this.#surroundings;
    return {
      source,
      left,
      mixer,
      openFeed,
      closeFeed,
      playable,
      showFeed: (id) => {
        if (this.#feeds.get(source) === id) return;
        if (id === undefined) this.#feeds.delete(source);
        else this.#feeds.set(source, id);
        feedOf(Object.fromEntries(this.#feeds));
      },
      event: (...told) => event(source, ...told),
      facts: (...told) => facts(source, ...told),
    };
  }
}
