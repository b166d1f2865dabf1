import { MediaPlayState } from "#common/mediaPlayState.ts";
import { MediaStateEvent } from "#common/mediaStateEvent.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { loadable } from "#platform/media/engine/sources/loadable.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { addressIn, isOn } from "#platform/media/programme/settingValues.ts";
import type { MediaAction } from "#platform/media/protocol.ts";
import { videoFramesOf } from "#platform/media/trackFrames.ts";

/** A video or a piece of music from a file or the web. */
export class PlayerDevice implements Device {
  readonly #tools: DeviceTools;
  #settings: Settings = {};
  #film: Film | undefined;
  #isShown = false;
  #isPaused = false;

  constructor(tools: DeviceTools) {
    this.#tools = tools;
  }

  update({ source: { settings }, isShown }: DeviceState, isSet: boolean): void {
    this.#settings = settings;
    if (isSet || (!this.#film && addressIn(settings) !== "")) this.#load(addressIn(settings));
    if (isShown === this.#isShown) return;
    this.#isShown = isShown;
    if (!isShown) this.#film?.video.pause();
    else if (isOn(settings["restart_on_activate"])) this.control("restart");
    else if (!this.#isPaused) this.#film?.play();
  }

  #load(address: string): void {
    this.#film?.close();
    this.#film = undefined;
    this.#isPaused = false;
    if (address === "") {
      this.#tools.showFeed(undefined);
      this.#tools.facts({ media: MediaPlayState.STOPPED, hasSound: false });
      return;
    }
    this.#tools.facts({ media: MediaPlayState.OPENING });
    const film = new Film(address, this.#tools, {
      playing: () => this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING),
      ended: () => this.#ended(),
      failed: (reason) => this.#state(MediaStateEvent.MediaError, MediaPlayState.ERROR, { reason }),
    });
    this.#film = film;
    if (this.#isShown) film.play();
  }

  #state(method: MediaStateEvent, media: MediaPlayState, params?: object): void {
    this.#tools.facts({ media });
    this.#tools.event(NativeCallbackType.INPUT_MEDIA, { method, params });
  }

  #ended(): void {
    const settings = this.#settings;
    const isLocal = isOn(settings["is_local_file"]);
    const loops = ["looping", "online_looping", "is_chroma_background"].some((name) =>
      isOn(settings[name]),
    );
    if (loops || (!isLocal && isOn(settings["is_url_file_replay"]))) {
      this.#film?.seek(0);
      this.#film?.play();
      return;
    }
    if (isOn(settings["clear_on_media_end"])) this.#tools.showFeed(undefined);
    // a list of pieces on the web is played by whoever answers this with the next address
    const isList = !isLocal && settings["is_url_file_replay"] !== undefined;
    this.#state(
      isList ? MediaStateEvent.MediaNext : MediaStateEvent.MediaEnd,
      MediaPlayState.ENDED,
    );
  }

  control(action: MediaAction, time = 0): void {
    const film = this.#film;
    if (!film) return;
    if (action === "seek") film.seek(time / 1000);
    else if (action === "pause") {
      this.#isPaused = true;
      film.video.pause();
      this.#state(MediaStateEvent.MediaPause, MediaPlayState.PAUSED);
    } else if (action === "stop") {
      this.#isPaused = true;
      film.video.pause();
      film.seek(0);
      this.#tools.showFeed(undefined);
      this.#state(MediaStateEvent.MediaStop, MediaPlayState.STOPPED);
    } else {
      this.#isPaused = false;
      if (action !== "play") film.seek(0);
      film.play();
    }
  }

  close(): void {
    this.#film?.close();
    this.#tools.showFeed(undefined);
  }
}

interface FilmEvents {
  playing(): void;
  ended(): void;
  failed(reason: string): void;
}

let films = 0;

/** One loaded file: its pictures go to the composition, its sound into the source's strip. */
export class Film {
  readonly video = document.createElement("video");
  readonly #tools: DeviceTools;
  readonly #feed = `film ${++films}`;
  readonly #node: MediaElementAudioSourceNode;
  #isClosed = false;

  constructor(address: string, tools: DeviceTools, events: FilmEvents) {
    const { video } = this;
    this.#tools = tools;
    video.crossOrigin = "anonymous";
    video.src = loadable(address);
    this.#node = new MediaElementAudioSourceNode(tools.mixer.context, { mediaElement: video });
    this.#node.connect(tools.mixer.strip(tools.source).input);
    const on = (type: string, listener: () => void) => {
      video.addEventListener(type, () => {
        if (!this.#isClosed) listener();
      });
    };
    on("loadeddata", () => this.#openFeed());
    on("playing", () => {
      tools.showFeed(this.#feed);
      events.playing();
    });
    on("timeupdate", () => this.#tellPosition());
    on("ended", () => events.ended());
    on("error", () => {
      console.warn(`[engine] ${address} cannot be played`, video.error);
      tools.showFeed(undefined);
      events.failed(video.error?.message ?? "");
    });
  }

  play(): void {
    // refused for a file that cannot be played, which the error event tells
    this.video.play().catch(() => {});
  }

  seek(seconds: number): void {
    this.video.currentTime = Math.max(0, seconds);
    this.#tellPosition();
  }

  #openFeed(): void {
    const stream = (this.video as unknown as { captureStream(): MediaStream }).captureStream();
    const [track] = stream.getVideoTracks();
    this.#tools.facts({ hasSound: stream.getAudioTracks().length > 0 });
    if (!track) return;
    this.#tools.openFeed(this.#feed, videoFramesOf(track));
    this.#tools.showFeed(this.#feed);
  }

  /** In microseconds, as callers expect for a single video. */
  #tellPosition(): void {
    const { currentTime, duration } = this.video;
    if (!Number.isFinite(duration)) return;
    this.#tools.event(NativeCallbackType.INPUT_MEDIA_POS, {
      pos: Math.round(currentTime * 1e6),
      duration: Math.round(duration * 1e6),
      index: 0,
      total: 1,
    });
  }

  close(): void {
    this.#isClosed = true;
    this.#node.disconnect();
    this.video.pause();
    this.video.removeAttribute("src");
    this.video.load(); // lets go of the file
    this.#tools.closeFeed(this.#feed);
  }
}
