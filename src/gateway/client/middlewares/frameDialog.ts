import { isPhone } from "#gateway/client/vgate/surroundings.ts";
import type { VerificationDemand } from "#gateway/protocol/answer.ts";
import { markOverPage } from "#platform/desktop/page/overPage.ts";

const HEADER_HEIGHT = 52;
const CROSS =
  '<svg viewBox="0 0 15 15" width="15" height="15"><path d="M2 2l11 11M13 2L2 13" stroke="#888" stroke-width="2"/></svg>';

/**
 * A page of the gateway over the whole of ours, for a check that only the host can pass. It shows
 * itself; `overlay` raises "close" when he closes it.
 */
export class MiddlewareFrameDialog {
  readonly overlay = document.createElement("div");
  readonly frame = document.createElement("iframe");
  readonly #before = { x: scrollX, y: scrollY };

  constructor({ url, h5url, dialogSize }: VerificationDemand) {
    const phone = isPhone(navigator.userAgent);
    const ratio = Number(document.documentElement.dataset["dpr"]) || 1;
    const width = Math.max(document.documentElement.scrollWidth, innerWidth) / ratio;
    this.overlay.className = "J_MIDDLEWARE_FRAME_WIDGET";
    markOverPage(this.overlay);
    Object.assign(this.overlay.style, {
      position: "fixed",
      top: "0",
      left: "0",
      zIndex: "2147483647",
      width: `${width}px`,
      height: `${innerHeight / ratio}px`,
      transform: `scale(${ratio})`,
      transformOrigin: "0 0",
      background: width > 800 ? "rgba(0,0,0,.5)" : "#FFF",
    });

    this.frame.src = phone && h5url ? h5url : url;
    this.frame.style.border = "0";
    const close = document.createElement("button");
    close.type = "button";
    close.innerHTML = CROSS;
    Object.assign(close.style, {
      position: "absolute",
      padding: "0",
      border: "0",
      background: "none",
      cursor: "pointer",
      lineHeight: "0",
    });
    close.addEventListener("click", () => {
      this.hide();
      this.overlay.dispatchEvent(new Event("close"));
    });

    if (phone) {
      Object.assign(close.style, { top: "18px", right: "18px" });
      Object.assign(this.frame.style, {
        position: "absolute",
        top: `${HEADER_HEIGHT}px`,
        width: "100%",
        height: `calc(100% - ${HEADER_HEIGHT}px)`,
      });
    } else {
      const size = { width: dialogSize?.width ?? "420px", height: dialogSize?.height ?? "320px" };
      Object.assign(this.frame.style, size, {
        position: "absolute",
        top: "50%",
        left: "50%",
        transform: "translate(-50%,-50%)",
        background: "#FFF",
        borderRadius: "18px",
      });
      Object.assign(close.style, crossPlace(size));
    }
    this.overlay.append(this.frame, close);
    document.body.append(this.overlay);
    document.addEventListener("touchmove", stopTouch, { passive: false });
    scrollTo(0, 0);
  }

  hide(): void {
    document.removeEventListener("touchmove", stopTouch);
    scrollTo(this.#before.x, this.#before.y);
    this.overlay.remove();
  }
}

/** The frame's upper right corner. */
function crossPlace({ width, height }: { width: string; height: string }) {
  const [w, h] = [parseFloat(width), parseFloat(height)];
  return height.endsWith("%")
    ? {
        top: `${50 - h / 2}%`,
        left: `${50 + w / 2}%`,
        marginTop: "24px",
        marginLeft: "-39px",
      }
    : {
        top: "50%",
        left: "50%",
        marginTop: `${24 - h / 2}px`,
        marginLeft: `${-39 + w / 2}px`,
      };
}

function stopTouch(event: Event): void {
  event.preventDefault();
}
