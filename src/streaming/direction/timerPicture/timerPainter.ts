import { files } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { layOutTimer } from "#streaming/direction/timerPicture/timerLayout.ts";
import { timeText } from "#streaming/state/timerSettings.ts";

interface TimerFont {
  size: number;
  color: string;
  alpha: number;
}

/** A countdown that is painted as a picture. */
export interface TimerPainterConfig {
  title: string;
  /** Where it stands beside the time. */
  titlePosition: "left" | "right" | "top" | "bottom";
  titleFont: TimerFont;
  timeFont: TimerFont;
  backgroundColor: string;
  /** Milliseconds since 1970. */
  targetTimestamp: number;
  /** It never ends by itself. */
  showGMTTime: boolean;
  ticking: boolean;
  /** Given the file of each new picture. */
  onTick(file: string): void;
  onFinished?: (() => void) | undefined;
  /** Address of a picture behind the texts. */
  symbolImage?: string | undefined;
  imageOffset: { left: number; top: number; width: number; height: number };
  textOffset?: { left: number; top: number } | undefined;
}

const font: TimerFont = { size: 20, color: "#ff0040", alpha: 1 };

export const DEFAULT_TIMER_CONFIG: Readonly<TimerPainterConfig> = {
  title: "",
  titlePosition: "left",
  titleFont: font,
  timeFont: font,
  backgroundColor: "rgba(0,0,0,0)",
  targetTimestamp: Date.now() + 10_000,
  showGMTTime: false,
  onTick() {},
  ticking: false,
  imageOffset: { left: -1, top: -1, width: 0, height: 0 },
};

/** Pixels a unit; the picture is 200 by 300 units large. */
const SCALE = 4;
const [WIDTH, HEIGHT] = [200, 300];

/** Paints a countdown once a second, each time into a file. */
export class TimerPainter {
  config: TimerPainterConfig;
  readonly #canvas = new OffscreenCanvas(WIDTH * SCALE, HEIGHT * SCALE);
  readonly #symbol = new Image();
  #timer: ReturnType<typeof setInterval> | undefined;
  #painted = 0;

  constructor(config: Partial<TimerPainterConfig> = {}) {
    this.config = { ...DEFAULT_TIMER_CONFIG, ...config };
  }

  /** Starts and stops it too, by `ticking`. */
  updateConfig(changes: Partial<TimerPainterConfig>): void {
    const wasTicking = this.config.ticking;
    this.config = { ...this.config, ...changes };
    const { ticking, symbolImage } = this.config;
    if (symbolImage && this.#symbol.src !== symbolImage) this.#symbol.src = symbolImage;
    if (ticking && !wasTicking) this.#start();
    if (!ticking && wasTicking) this.clear();
  }

  clear(): void {
    this.config.ticking = false;
    clearInterval(this.#timer);
  }

  #start(): void {
    const paint = () =>
      void this.#paint().catch((error: unknown) => rendererLogger.info("[TimerPainter]", error));
    this.#timer = setInterval(paint, 1000);
    paint();
  }

  async #paint(): Promise<void> {
    const { showGMTTime, targetTimestamp, onTick, onFinished } = this.config;
    const left = targetTimestamp - Date.now();
    if (!showGMTTime && left < 0) {
      this.clear();
      onFinished?.();
      return;
    }
    this.#draw(timeText(left / 1000));
    const picture = await this.#canvas.convertToBlob();
    // a source reads a file anew only under another name
    const path = `${appInfo.downloadFolder}/timer/timer${this.#painted++ % 2}.png`;
    await files.writeBytes(path, new Uint8Array(await picture.arrayBuffer()));
    if (this.config.ticking) onTick(path);
  }

  #draw(time: string): void {
    const context = this.#canvas.getContext("2d");
    if (!context) throw new Error("no canvas");
    const { title, titleFont, timeFont, backgroundColor, imageOffset, textOffset } = this.config;
    context.reset();
    context.scale(SCALE, SCALE);
    context.fillStyle = backgroundColor;
    context.fillRect(0, 0, WIDTH, HEIGHT);
    const { left, top, width, height } = imageOffset;
    if (this.#symbol.complete && this.#symbol.naturalWidth > 0)
      context.drawImage(this.#symbol, left, top - 10, width, height);

    context.font = `${titleFont.size}px serif`;
    const places = layOutTimer(this.config.titlePosition, titleFont.size, {
      title: context.measureText(title).width,
      time: context.measureText(time).width,
    });
    context.textBaseline = "middle";
    const write = (text: string, style: TimerFont, [x, y]: readonly [number, number]) => {
      context.font = `${style.size}px sans-serif`;
      context.fillStyle = style.color;
      context.fillText(
        text,
        x + (textOffset?.left ?? 0),
        y + style.size / 2 + (textOffset?.top ?? 0),
      );
    };
    write(time, timeFont, places.time);
    write(title, titleFont, places.title);
  }
}
