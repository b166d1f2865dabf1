import { MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { Film, type FilmEvents } from "#platform/media/engine/devices/film.ts";
import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import { addressIn, isOn } from "#platform/media/programme/settingValues.ts";
import type { MediaAction } from "#platform/media/protocol.ts";

/** Callers expect a single video's times in microseconds. */
const SECOND = 1e6;

/** A video or a piece of music from a file or the web. */
export class PlayerDevice implements Device {
  readonly #tools: DeviceTools;
  #settings: SourceSettingValues = {};
  #address = "";
  #film: Film | undefined;
  /** Its last picture stands until the next film has its first. */
  #leaving: Film | undefined;
  /** Settings that name the same file again mean that it is to be loaded again. */
  #isSpent = false;
  #isShown = false;
  #isPaused = false;
  /** It is over, and its picture has gone. */
  #isCleared = false;
  #left: LeftOff | undefined;

  constructor(tools: DeviceTools) {
    this.#tools = tools;
    this.#left = tools.left;
  }

  update({ source: { settings }, isShown, isBesideLive }: DeviceState, isSet: boolean): void {
    const left = this.#left;
    this.#left = undefined;
    this.#settings = settings;
    const address = addressIn(settings);
    const wasShown = this.#isShown;
    this.#isShown = isShown;
    const loops = isEndless(settings);
    // the same file is loaded anew only where it did not play, or where a list has one piece alone
    const isAnew = address !== this.#address || (isSet && this.#isSpent);
    if (isAnew) this.#load(address, left);
    if (this.#film) this.#film.loops = loops;
    if (isAnew) return;
    // the host has made it endless after its end
    if (loops && this.#isOver && isShown && !this.#isPaused) this.control("restart");
    else if (wasShown && !isShown) this.#film?.pause();
    else if (isShown && !wasShown) this.#comeBack(isBesideLive);
  }

  get #isOver(): boolean {
    return this.#isCleared || this.#film?.isOver === true;
  }

  #comeBack(isBesideLive: boolean): void {
    if (this.#isCleared && isBesideLive) return; // only the host lays it over his face again
    if (this.#film?.isBroken) return; // he has been told
    if (isOn(this.#settings["restart_on_activate"])) this.control("restart");
    else if (!this.#isPaused && !this.#isOver) this.#film?.play();
  }

  #load(address: string, left?: LeftOff): void {
    this.#address = address;
    this.#isSpent = false;
    this.#letGo();
    this.#leaving = this.#film;
    this.#leaving?.pause();
    this.#film = undefined;
    this.#isCleared = left?.isCleared === true;
    if (this.#isCleared) return; // loaded when the host wants to see it again
    this.#isPaused = left?.media === MediaPlayState.PAUSED;
    if (address === "") {
      this.#letGo();
      this.#tools.showFeed(undefined);
      this.#tools.facts({ media: MediaPlayState.STOPPED, hasSound: false });
      return;
    }
    const isStill = this.#isPaused || left?.media === MediaPlayState.ENDED;
    // one that goes on keeps its place, also when this engine is lost before it plays
    if (!isStill && !left?.place)
      this.#tools.facts({ media: MediaPlayState.OPENING, isCleared: false });
    const events: FilmEvents = {
      settled: () => this.#letGo(),
      playing: () => {
        this.#isCleared = false;
        this.#tools.facts({ isCleared: false });
        this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING);
      },
      moved: (position, duration) => {
        const [pos, whole] = [position, duration].map((seconds) => Math.round(seconds * SECOND));
        this.#tools.event(NativeCallbackType.INPUT_MEDIA_POS, {
          pos,
          duration: whole,
          index: 0,
          total: 1,
        });
      },
      ended: () => this.#ended(),
      failed: (reason) => {
        this.#isSpent = true;
        this.#tools.showFeed(undefined);
        this.#letGo();
        this.#state(MediaStateEvent.MediaError, MediaPlayState.ERROR, { reason });
      },
    };
    this.#film = new Film(address, this.#tools, events, (left?.place?.pos ?? 0) / SECOND);
    if (this.#isShown && !isStill) this.#film.play();
  }

  #clear(): void {
    this.#isCleared = true;
    this.#tools.showFeed(undefined);
    this.#tools.facts({ isCleared: true });
  }

  #letGo(): void {
    this.#leaving?.close();
    this.#leaving = undefined;
  }

  #state(method: MediaStateEvent, media: MediaPlayState, params?: object): void {
    this.#tools.facts({ media });
    this.#tools.event(NativeCallbackType.INPUT_MEDIA, { method, params });
  }

  #ended(): void {
    const settings = this.#settings;
    const isLocal = isOn(settings["is_local_file"]);
    if (isOn(settings["clear_on_media_end"])) this.#clear();
    // a list of pieces on the web is played by whoever answers this with the next address
    const isList = !isLocal && settings["is_url_file_replay"] !== undefined;
    this.#isSpent = isList;
    this.#state(
      isList ? MediaStateEvent.MediaNext : MediaStateEvent.MediaEnd,
      MediaPlayState.ENDED,
    );
  }

  control(action: MediaAction, time = 0): void {
    const film = this.#film;
    const isAgain = action === "play" || action === "restart";
    if (isAgain && (film ? film.isBroken : this.#isCleared)) {
      this.#load(this.#address); // its file may be back, with its drive
      return;
    }
    if (!film) return;
    if (action === "seek") film.seek(time / 1000);
    else if (action === "pause") {
      this.#isPaused = true;
      film.pause();
      this.#state(MediaStateEvent.MediaPause, MediaPlayState.PAUSED);
    } else if (action === "stop") {
      this.#isPaused = true;
      film.pause();
      film.seek(0);
      this.#clear();
      this.#state(MediaStateEvent.MediaStop, MediaPlayState.STOPPED);
    } else {
      this.#isPaused = false;
      if (action !== "play") film.seek(0);
      film.play();
    }
  }

  close(): void {
    this.#letGo();
    this.#film?.close();
    this.#tools.showFeed(undefined);
  }
}

const isEndless = (settings: SourceSettingValues): boolean =>
  (["looping", "online_looping", "is_chroma_background"] as const).some((name) =>
    isOn(settings[name]),
  ) ||
  (!isOn(settings["is_local_file"]) && isOn(settings["is_url_file_replay"]));
