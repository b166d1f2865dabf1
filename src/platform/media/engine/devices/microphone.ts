import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { deviceIdOf } from "#platform/media/engine/devices/namedDevices.ts";
import { watchSilence } from "#platform/media/engine/sound/silence.ts";
import { TrackSound } from "#platform/media/engine/sound/track/trackSound.ts";
import { AudioSettingName } from "#platform/media/programme/audioSettingName.ts";
import { isOn } from "#platform/media/programme/settingValues.ts";

const TRY_AGAIN = 2000;

export class MicrophoneDevice implements Device {
  readonly #tools: DeviceTools;
  #wish = "";
  #turn = 0;
  #state: DeviceState | undefined;
  #stream: MediaStream | undefined;
  #sound: TrackSound | undefined;
  #endWatch = () => {};
  #timer = 0;
  #failure = "";
  readonly #devicesChanged = () => {
    if (!this.#stream) void this.#open();
  };

  constructor(tools: DeviceTools) {
    this.#tools = tools;
    navigator.mediaDevices.addEventListener("devicechange", this.#devicesChanged);
  }

  update(state: DeviceState): void {
    this.#state = state;
    const wish = JSON.stringify([state.source.sound.device, processing(state)]);
    if (wish === this.#wish) return;
    this.#wish = wish;
    void this.#open();
  }

  async #open(): Promise<void> {
    this.#stop();
    const turn = ++this.#turn;
    const state = this.#state;
    if (!state || state.source.sound.device === "none") {
      this.#tools.facts({ hasSound: state !== undefined, isLost: false });
      return;
    }
    try {
      const device = await deviceOf(state);
      const audio = {
        ...processing(state),
        ...(device && { deviceId: { exact: device } }),
      };
      const stream = await navigator.mediaDevices.getUserMedia({ audio });
      await this.#tools.mixer.loaded;
      if (turn !== this.#turn) {
        for (const track of stream.getTracks()) track.stop();
        return;
      }
      this.#stream = stream;
      const strip = this.#tools.mixer.strip(this.#tools.source, true);
      const [track] = stream.getAudioTracks();
      if (!track) throw new Error("the device gives no sound");
      this.#sound = new TrackSound(this.#tools.mixer.context, track);
      this.#sound.node.connect(strip.input);
      this.#endWatch = watchSilence(this.#sound.node, (isSilent) =>
        this.#tools.facts({ isSilent }),
      );
      track.addEventListener("ended", () => void this.#open());
    } catch (error) {
      if (turn !== this.#turn) return;
      const reason = String(error);
      if (reason !== this.#failure)
        console.warn("[engine] no sound from", state.source.name, reason);
      this.#failure = reason;
      // Chromium tells of new devices by itself; a busy one must be asked again
      if (!(error instanceof DOMException && error.name === "NotFoundError"))
        this.#timer = window.setTimeout(() => void this.#open(), TRY_AGAIN);
    }
    this.#tools.facts({ hasSound: true, isLost: !this.#stream, isSilent: false });
  }

  #stop(): void {
    clearTimeout(this.#timer);
    this.#endWatch();
    this.#endWatch = () => {};
    this.#sound?.close();
    this.#sound = undefined;
    for (const track of this.#stream?.getTracks() ?? []) track.stop();
    this.#stream = undefined;
  }

  /** The server has put another one in its place, and leaves it there. */
  gone(names: readonly string[]): void {
    const [track] = this.#stream?.getAudioTracks() ?? [];
    const isDefault = this.#state?.source.sound.device === "default";
    if (!track || names.includes(isDefault ? "default" : track.label)) void this.#open();
  }

  refresh(): void {
    void this.#open();
  }

  close(): void {
    navigator.mediaDevices.removeEventListener("devicechange", this.#devicesChanged);
    this.#turn++;
    this.#stop();
  }
}

/** What only the browser can do of the sound filter's settings; the rest is done in the mix. */
function processing(state: DeviceState): MediaTrackConstraints {
  const settings = state.filters.find(({ type }) => type === "aec_filter")?.settings ?? {};
  const has = (name: string) => isOn(settings[name]);
  return {
    echoCancellation: state.isInCall || has(AudioSettingName.AEC_ENABLE_NAME),
    noiseSuppression: false,
    autoGainControl: has(AudioSettingName.AGC_ENABLE_NAME),
  };
}

/** Nothing for the system's own choice. */
async function deviceOf({ source }: DeviceState): Promise<string | undefined> {
  const { device } = source.sound;
  return device === "default" ? undefined : deviceIdOf("audioinput", device);
}
