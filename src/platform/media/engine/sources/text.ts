import type { SourceSettingValues } from "#common/sourceSettings.ts";
import type { Show } from "#platform/media/engine/composing/show.ts";
import { copyPixels } from "#platform/media/engine/pixels/frames.ts";
import { Texture } from "#platform/media/engine/pixels/texture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { numberOf, textSetting } from "#platform/media/programme/settingValues.ts";

const BOLD = 1;
const ITALIC = 2;
const UNDERLINE = 4;
/** A longer text would not fit into the blitter's memory, and nobody could read it. */
const LARGEST = 8192;

/** Lines of text, and the countdown, whose text the page sets each second. */
export class TextShow implements Show {
  readonly texture = new Texture();
  #drawn = "";

  update(settings: SourceSettingValues): void {
    const look = lookOf(settings);
    const key = JSON.stringify(look);
    if (key === this.#drawn) return;
    this.#drawn = key;
    const pixels = draw(look);
    if (pixels) copyPixels(pixels, this.texture);
    else this.texture.free();
    this.texture.touch(pixels?.width ?? 0, pixels?.height ?? 0);
  }

  close(): void {
    this.texture.free();
  }
}

function lookOf(settings: SourceSettingValues) {
  const font = (settings["font"] ?? {}) as Settings;
  const flags = numberOf(font["flags"], 0);
  return {
    lineWidth: numberOf(settings["line_width"], 0),
    lines: textSetting(settings["text"]).split(/\r\n|\r|\n/),
    size: Math.min(1000, Math.max(1, numberOf(font["size"], 42))),
    face: textSetting(font["face"]).replaceAll('"', ""),
    style: `${flags & ITALIC ? "italic " : ""}${flags & BOLD ? "bold " : ""}`,
    isUnderlined: (flags & UNDERLINE) !== 0,
    colour: colour(numberOf(settings["color"], 0xffffff), numberOf(settings["opacity"], 100)),
    background: colour(numberOf(settings["bk_color"], 0), numberOf(settings["bk_opacity"], 0)),
    align: textSetting(settings["align"]),
  };
}

function draw(look: ReturnType<typeof lookOf>): ImageData | undefined {
  if (look.lines.every((line) => line === "")) return undefined;
  const font = `${look.style}${look.size}px "${look.face}", "Noto Sans CJK SC", sans-serif`;
  const measure = contextOf(1, 1);
  measure.font = font;
  const lines =
    look.lineWidth > 0
      ? look.lines.flatMap((line) => wrapped(line, look.lineWidth, measure))
      : look.lines;
  const widths = lines.map((line) => Math.ceil(measure.measureText(line).width));
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } =
    measure.measureText("国");
  const lineHeight = Math.ceil(ascent + descent);
  // italics lean over their own width
  const lean = look.style.startsWith("italic") ? Math.ceil(look.size / 5) : 0;
  const width = Math.min(LARGEST, Math.max(...widths) + lean);
  const height = Math.min(LARGEST, lineHeight * lines.length);
  if (width === 0) return undefined;

  const context = contextOf(width, height);
  context.fillStyle = look.background;
  context.fillRect(0, 0, width, height);
  context.font = font;
  context.fillStyle = look.colour;
  for (const [index, line] of lines.entries()) {
    const free = width - lean - (widths[index] ?? 0);
    const x = look.align === "center" ? free / 2 : look.align === "right" ? free : 0;
    const base = index * lineHeight + ascent;
    context.fillText(line, x, base);
    const thickness = Math.max(1, look.size / 16);
    if (look.isUnderlined) context.fillRect(x, base + thickness, widths[index] ?? 0, thickness);
  }
  return context.getImageData(0, 0, width, height);
}

/** Words stay whole where they fit; Chinese breaks anywhere. */
function wrapped(line: string, width: number, measure: OffscreenCanvasRenderingContext2D) {
  const fits = (text: string) => measure.measureText(text.trimEnd()).width <= width;
  const lines = [""];
  for (const word of line.match(/[\u2E80-\uFFEF]|[^\s\u2E80-\uFFEF]+\s*|\s+/g) ?? [])
    for (const part of fits(word) ? [word] : word) {
      const last = lines.at(-1) ?? "";
      if (last === "" || fits(last + part)) lines[lines.length - 1] = last + part;
      else lines.push(part);
    }
  return lines;
}

function contextOf(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const context = new OffscreenCanvas(width, height).getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("no canvas to draw text on");
  return context;
}

/** Packed with red in the low byte; opacity from 0 to 100. */
function colour(packed: number, opacity: number): string {
  const [red, green, blue] = [packed & 255, (packed >> 8) & 255, (packed >> 16) & 255];
  return `rgba(${red}, ${green}, ${blue}, ${Math.min(100, Math.max(0, opacity)) / 100})`;
}
