import { textOf } from "#common/text.ts";
import type { Settings } from "#pages/sourceEdit/sourceSettings.ts";
import { hexToRgba, intToRgb, rgbaToHex, rgbToInt } from "#renderer/ui/colorValues.ts";

/** A text as its editor shows it; every format is the whole text's. */
export interface TextFormat {
  /** Its lines, parted by "\n". */
  text: string;
  bold: boolean;
  italic: boolean;
  underline: boolean;
  align: string;
  /** The picture is three times as large as the editor. */
  fontSize: number;
  fontFamily: string;
  /** `#RRGGBB` or `#RRGGBBAA`. */
  color: string;
  backgroundColor: string;
}

export const TEXT_FORMAT_DEFAULTS: Readonly<TextFormat> = {
  text: "",
  bold: false,
  italic: false,
  underline: false,
  align: "left",
  fontSize: 14,
  fontFamily: "微软雅黑",
  color: "#ffffff",
  backgroundColor: "#00000040",
};

export const TextFontSizes = [10, 12, 14, 16, 18, 24, 30, 36, 42, 48, 54, 60, 66, 72] as const;

const SCALE = 3;
const NATIVE_BREAK = "\r\n";
const FLAGS = { bold: 1, italic: 2, underline: 4 } as const;

/** What the engine draws. */
export function toNativeTextSettings(format: TextFormat): Settings & { text: string } {
  const flagOf = (style: keyof typeof FLAGS) => (format[style] ? FLAGS[style] : 0);
  const [color, opacity] = packed(format.color);
  const [bk_color, bk_opacity] = packed(format.backgroundColor);
  return {
    text: format.text.split("\n").join(NATIVE_BREAK),
    font: {
      face: format.fontFamily,
      size: SCALE * format.fontSize,
      flags: flagOf("bold") + flagOf("italic") + flagOf("underline"),
    },
    color,
    opacity,
    bk_color,
    bk_opacity,
    align: format.align,
  };
}

/** Nothing of a source that has no text yet. */
export function fromNativeTextSettings(settings: Settings | undefined): TextFormat | undefined {
  const text = textOf(settings?.["text"]);
  if (!settings || text === "") return undefined;
  const { face, size, flags } = (settings["font"] ?? {}) as Record<string, unknown>;
  const has = (style: keyof typeof FLAGS) => (Number(flags) & FLAGS[style]) !== 0;
  return {
    text: text.split(NATIVE_BREAK).join("\n"),
    bold: has("bold"),
    italic: has("italic"),
    underline: has("underline"),
    align: textOf(settings["align"]) || TEXT_FORMAT_DEFAULTS.align,
    fontSize: Number(size) / SCALE || TEXT_FORMAT_DEFAULTS.fontSize,
    fontFamily: textOf(face) || TEXT_FORMAT_DEFAULTS.fontFamily,
    color: unpacked(settings["color"], settings["opacity"]) ?? TEXT_FORMAT_DEFAULTS.color,
    backgroundColor:
      unpacked(settings["bk_color"], settings["bk_opacity"]) ??
      TEXT_FORMAT_DEFAULTS.backgroundColor,
  };
}

function packed(hex: string): [color: number, opacity: number] {
  const [red, green, blue, alpha] = hexToRgba(hex);
  return [rgbToInt([red, green, blue]), Math.round(100 * alpha)];
}

function unpacked(color: unknown, opacity: unknown = 100): string | undefined {
  if (color === undefined) return undefined;
  return rgbaToHex([...intToRgb(Number(color)), Number(opacity) / 100]);
}
