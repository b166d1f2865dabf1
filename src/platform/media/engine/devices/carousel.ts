/*
 * Plays a list of videos in turn and tells the host of starts, ends, errors and positions.
 * Settings come in through update and host actions through control; both can lead to #open, which
 * replaces the film, and the film's own events lead through #ended or #passOver to #follow and
 * back to #open. The index, the set of broken files and the single timer are shared by these
 * paths. Pausing and being out of sight are separate flags, so coming back into sight does not
 * start a paused film.
 */
import { AdjustMode, MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { Film, type FilmEvents } from "#platform/media/engine/devices/film.ts";
import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import { placeFurther, placeOfSame } from "#platform/media/engine/sources/places.ts";
import { filesIn, isOn, numberOf } from "#platform/media/programme/settingValues.ts";
import type { MediaAction } from "#platform/media/protocol.ts";

/** None of them can be played: they are tried again. */
const AGAIN_AFTER = 1000;

/** Videos one after the other. */
export class CarouselDevice implements Device {
  readonly #tools: DeviceTools;
  #settings: SourceSettingValues = {};
  #files: readonly string[] = [];
  #index = 0;
  #film: Film | undefined;
  /** Its last picture stays until the next film has its first. */
  #leaving: Film | undefined;
  #isShown = false;
  #isPaused = false;
  /** Those that cannot be played are passed over from then on. */
  readonly #broken = new Set<string>();
  /** Until the next video comes. */
  #waiting = 0;
  /** The next one would have come while the carousel was paused or out of sight. */
  #isDue = false;
  /** The last one has ended, and none follows. */
  #isOver = false;
  #left: LeftOff | undefined;

  constructor(tools: DeviceTools) {
    this.#tools = tools;
    this.#left = tools.left;
  }

  update({ source: { settings }, isShown }: DeviceState): void {
    this.#settings = settings;
    const files = filesIn(settings["playlist"]);
    const isOther = files.join("\n") !== this.#files.join("\n");
    // Worked out while #files and #index still describe the old list. If the current file is found
    // in the new one, only its index changes and the film runs on; after the end of the list it
    // counts as not found, so a changed list starts at 0.
    const same = this.#isOver ? undefined : placeOfSame(files, this.#files, this.#index);
    this.#files = files;
    const wasShown = this.#isShown;
    this.#isShown = isShown;
    if (isOther) this.#broken.clear();
    if (isOther) this.#index = same ?? 0; // viewers see on what they are seeing
    // What was left off is taken up at most once, by the first update.
    const left = this.#left;
    this.#left = undefined;
    if (left && files.length > 0) this.#goOn(left);
    else if (isOther && same === undefined) this.#open(0);
    else if (this.#isOver && this.#further(1) !== undefined) this.#follow(); // it may begin anew now
    else if (isShown !== wasShown) {
      if (!isShown) this.#film?.pause();
      else if (!this.#isPaused) this.#play();
    }
  }

  #goOn({ media, place }: LeftOff): void {
    const isOver = media === MediaPlayState.ENDED;
    this.#isPaused = isOver || media === MediaPlayState.PAUSED;
    // A saved index of 4 in a list of 3 files becomes 2, and a pos of 2500 becomes 2.5 seconds.
    // #open reads #isPaused and clears #isOver, so an ended carousel is held as paused across this
    // call and marked as over after it; a later play then begins at file 0.
    this.#open(Math.min(place?.index ?? 0, this.#files.length - 1), (place?.pos ?? 0) / 1000);
    this.#isPaused &&= !isOver;
    this.#isOver = isOver;
  }

  /** `from`: where the film begins, in seconds. */
  #open(index: number, from = 0): void {
    clearTimeout(this.#waiting);
    this.#isDue = false;
    this.#isOver = false;
    const old = this.#film;
    const file = this.#files[index];
    this.#index = index;
    this.#film = undefined;
    // A broken film is closed at once and #leaving is left alone, so the last good picture goes on
    // standing through several failures in a row.
    if (old?.isBroken) old.close();
    else {
      this.#leaving?.close();
      this.#leaving = old;
      old?.pause();
    }
    if (file === undefined) {
      this.#letGo();
      this.#tools.showFeed(undefined);
      this.#state(MediaStateEvent.MediaStop, MediaPlayState.STOPPED);
    } else {
      const events: FilmEvents = {
        settled: () => this.#letGo(),
        playing: () => this.#state(MediaStateEvent.MediaStart, MediaPlayState.PLAYING),
        moved: (position, duration) => this.#tellPosition(position, duration),
        ended: () => this.#ended(),
        failed: (reason) => {
          this.#broken.add(file);
          this.#state(MediaStateEvent.MediaError, MediaPlayState.ERROR, { reason });
          this.#passOver();
        },
      };
      this.#film = new Film(file, this.#tools, events, from);
      if (this.#isShown && !this.#isPaused) this.#film.play();
    }
  }

  /** The others are still good: the last picture of the one before stands until the next has its first. */
  #passOver(): void {
    const isManual = this.#settings["slide_mode"] === AdjustMode.MODE_MANUAL;
    // The failed file is already in #broken, so #follow passes over it. When no good one is left,
    // or in manual mode, the set is emptied below, so that the retry starts with no file marked.
    if (!isManual && this.#files.some((file) => !this.#broken.has(file))) {
      this.#follow();
      return;
    }
    this.#letGo();
    this.#tools.showFeed(undefined);
    this.#broken.clear();
    if (this.#files.length > 1)
      this.#waiting = window.setTimeout(() => this.#follow(), AGAIN_AFTER);
  }

  #letGo(): void {
    this.#leaving?.close();
    this.#leaving = undefined;
  }

  /** Its last picture stands for the time that the host has set. */
  #ended(): void {
    const pause = numberOf(this.#settings["slide_time"], 0);
    this.#waiting = window.setTimeout(() => {
      // Looked at when the time is up, not when the film ends: a pause during the wait counts too,
      // and #play then follows on.
      if (this.#isPaused || !this.#isShown) this.#isDue = true;
      else this.#follow();
    }, pause);
  }

  #follow(): void {
    this.#isDue = false;
    const isManual = this.#settings["slide_mode"] === AdjustMode.MODE_MANUAL;
    const next = isManual ? this.#index : this.#further(1);
    if (next !== undefined) {
      this.#open(next);
      return;
    }
    this.#isOver = true;
    this.#state(MediaStateEvent.MediaEnd, MediaPlayState.ENDED);
  }

  #play(): void {
    if (this.#isOver) this.#open(0);
    else if (this.#isDue) this.#follow();
    else this.#film?.play();
  }

  /**
   * Each step starts from the place before it, so broken files are stepped over, with at most as
   * many steps as there are files. Undefined means that the list ends here; a loop setting that is
   * absent counts as on.
   */
  #further(by: number): number | undefined {
    const { loop } = this.#settings;
    let place: number | undefined = this.#index;
    for (const _ of this.#files) {
      place = placeFurther(this.#files, place, by, loop === undefined || isOn(loop));
      if (place === undefined || !this.#broken.has(this.#files[place] ?? "")) break;
    }
    return place;
  }

  #state(method: MediaStateEvent, media: MediaPlayState, params?: object): void {
    this.#tools.facts({ media });
    this.#tools.event(NativeCallbackType.INPUT_MEDIA, { method, ...(params && { params }) });
  }

  /** In milliseconds, unlike a single video's. */
  #tellPosition(position: number, duration: number): void {
    this.#tools.event(NativeCallbackType.INPUT_MEDIA_POS, {
      pos: Math.round(position * 1000),
      duration: Math.round(duration * 1000),
      index: this.#index,
      total: this.#files.length,
    });
  }

  control(action: MediaAction, time = 0): void {
    // The action's time is in milliseconds and the film's in seconds: 1500 becomes 1.5.
    if (action === "seek") this.#film?.seek(time / 1000);
    else if (action === "pause" || action === "stop") {
      this.#isPaused = true;
      this.#film?.pause();
      this.#state(MediaStateEvent.MediaPause, MediaPlayState.PAUSED);
    } else if (action === "play") {
      this.#isPaused = false;
      this.#play();
    } else {
      const place = action === "restart" ? 0 : this.#further(action === "next" ? 1 : -1);
      if (place === undefined) return;
      this.#isPaused = false;
      this.#open(place);
    }
  }

  close(): void {
    // A timer left running could open a new film after the close.
    clearTimeout(this.#waiting);
    this.#letGo();
    this.#film?.close();
    this.#tools.showFeed(undefined);
  }
}
