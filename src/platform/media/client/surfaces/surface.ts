import { RenderMode } from "#common/stream.ts";
import { isSeen } from "#platform/desktop/page/seen.ts";
import { LivePicture } from "#platform/media/client/livePicture.ts";
import { SPACING_GUIDES } from "#platform/media/client/nativeDisplay.ts";
import { stageOf } from "#platform/media/client/preview/stageOf.ts";
import { drawSelection } from "#platform/media/client/surfaces/selectionFrame.ts";
import type { Display } from "#platform/media/programme/programme.ts";
import type { Snapshot } from "#platform/media/protocol.ts";

/**
 * Pictures have even sizes, their places any. What differs by so few pixels fills its place, else black
 * lines would show at its edges.
 */
const ROUNDED_BY = 2;

const outside = (side: "top" | "right") => `calc(-1 * var(--frame-reach-${side}, 100vmax))`;

/** One live picture in a page, where its display says. It takes no mouse. */
export class Surface {
  readonly #box = document.createElement("div");
  readonly #video = document.createElement("video");
  readonly #marks = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  /** None where only level meters are drawn. */
  readonly #picture: LivePicture | undefined;
  #engine = 0;
  #shown: Display | undefined;

  constructor(parent: HTMLElement, display: Display) {
    Object.assign(this.#video, { autoplay: true, muted: true });
    const borderRadius = "var(--picture-corner, 0)"; // as the page wants it
    Object.assign(this.#box.style, { position: "absolute", borderRadius });
    Object.assign(this.#video.style, {
      width: "100%",
      height: "100%",
      borderRadius,
    });
    this.#video.addEventListener("resize", () => {
      this.#fit();
      this.#paint();
    });
    Object.assign(this.#marks.style, {
      position: "absolute",
      inset: "0",
      overflow: "visible",
      // a page that has something else above or at the right of the picture sets how far the frame may reach
      clipPath: `inset(${outside("top")} ${outside("right")} -100vmax -100vmax)`,
    });
    this.#marks.setAttribute("width", "100%");
    this.#marks.setAttribute("height", "100%");
    this.#box.append(this.#video);
    if (display.mode === RenderMode.PREVIEW_RENDERING) {
      this.#box.append(this.#marks);
      this.#box.style.zIndex = "1"; // a guest's picture touches it, and handles stand on the edge
    }
    if (display.mode === RenderMode.LINKMIC_RENDERING) this.#box.dataset["shows"] = "linkmic";
    parent.append(this.#box);
    if (display.mode !== RenderMode.OVLIVE_D2D1_RENDERING) {
      this.#picture = new LivePicture(this.#video, { display: display.uuid });
    }
  }

  update(display: Display, state: Snapshot): void {
    if (display !== this.#shown) this.#place(display);
    const { engine } = state.running;
    if (engine !== this.#engine && engine !== 0) this.#picture?.connect();
    this.#engine = engine;
    if (!this.#marks.isConnected) return;
    const stage = stageOf(state, display);
    if (stage) drawSelection(this.#marks, stage, state.programme.values[SPACING_GUIDES] === "true");
  }

  /** Nothing is sent to a page that nobody sees. */
  refresh(): void {
    const { width = 0, height = 0, dpi = 1, visible = false } = this.#shown ?? {};
    const scale = visible && isSeen() ? dpi : 0;
    this.#picture?.resize(width * scale, height * scale);
  }

  #place(display: Display): void {
    this.#shown = display;
    const { x, y, width, height, visible } = display;
    Object.assign(this.#box.style, {
      left: `${x}px`,
      top: `${y}px`,
      width: `${width}px`,
      height: `${height}px`,
      display: visible ? "block" : "none",
    });
    this.#fit();
    this.#paint();
    this.refresh();
  }

  /** Until the first picture comes, what the page has behind it is seen. */
  #paint(): void {
    const { background } = this.#shown ?? {};
    const isShown = this.#video.videoWidth > 0;
    this.#box.style.background = background && isShown ? `rgb(${background.join(" ")})` : "none";
  }

  #fit(): void {
    const { width = 0, height = 0, dpi = 1 } = this.#shown ?? {};
    const { videoWidth, videoHeight } = this.#video;
    const missing = Math.max(
      Math.abs(width * dpi - videoWidth),
      Math.abs(height * dpi - videoHeight),
    );
    this.#video.style.objectFit = missing <= ROUNDED_BY ? "fill" : "contain";
  }

  close(): void {
    this.#picture?.close();
    this.#box.remove();
  }
}
