/*
 * Lets the host choose a colour in an area, by hex text, by numbers or from preset swatches. Each
 * of these ends in `pick`, which stores the colour as a list of red, green, blue and alpha and
 * reports it both as an object and as hex. The controls draw from that one list, except for hex
 * text that is still being typed. The `color` prop only sets the start: a later change of it
 * doesn't reach a panel that stays mounted.
 */
import { ColorPicker, TextInput } from "@mantine/core";
import { useState } from "react";

import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import {
  hexToRgba,
  type Rgba,
  type RgbaList,
  rgbaArrayToObject,
  rgbaToHex,
} from "#renderer/ui/colorValues.ts";
import { NumberField } from "#renderer/ui/NumberField.tsx";

import css from "#renderer/ui/ColorPickerPanel.module.css";

export interface PickedColor {
  rgba: Rgba;
  /** `#RRGGBBAA`. */
  hex: string;
}

/**
 * Channels run from 0 to 255 but alpha from 0 to 1: the `text` preset is black at a quarter of
 * full opacity.
 */
export const colorPresets = {
  default: [
    [0, 255, 0, 1],
    [0, 0, 255, 1],
  ],
  text: [[0, 0, 0, 0.25]],
} as const satisfies Record<string, readonly RgbaList[]>;

export interface ColorPickerPanelProps {
  /** Where it starts; a missing part counts as 0, the alpha too. */
  color?: Partial<Rgba> | undefined;
  /** Which colours are offered below. */
  mode?: keyof typeof colorPresets;
  className?: string;
  onChangeComplete(picked: PickedColor): void;
}

const logged = clickLog("color-picker-panel");
const CHANNELS = ["R", "G", "B"] as const;
/**
 * NaN fails both comparisons and so becomes 0, like text or a missing part.
 */
const partOf = (value: unknown) =>
  typeof value === "number" && value >= 0 && value <= 255 ? value : 0;
/**
 * The area knows no alpha, so the colour is made opaque and cut to the seven characters of
 * `#RRGGBB`: `[0, 255, 0, 0.25]` and `[0, 255, 0, 1]` give the same text.
 */
const opaque = ([red, green, blue]: RgbaList) =>
  rgbaToHex([Math.round(red), Math.round(green), Math.round(blue), 1]).slice(0, 7);

/** A colour by eye, by number, or one that the program suggests. */
export function ZdvColorPicekerPanel(props: ColorPickerPanelProps) {
  const { color = {}, mode = "default", className = "", onChangeComplete } = props;
  const [rgba, setRgba] = useState<RgbaList>(() => [
    partOf(color.r),
    partOf(color.g),
    partOf(color.b),
    partOf(color.a),
  ]);
  /** While the host types a colour. */
  const [typed, setTyped] = useState<string>();

  // Clearing `typed` lets the hex field show the stored colour again, in its full form, whichever
  // control it came from.
  const pick = (next: RgbaList) => {
    const picked = { rgba: rgbaArrayToObject(next), hex: rgbaToHex(next) };
    setRgba(next);
    setTyped(undefined);
    rendererLogger.info("[color-picker-panel] 设置了:", picked);
    onChangeComplete(picked);
  };
  // Readable text is picked, and emptied text gives way to the current colour. Unreadable text
  // stays in the field with its error mark, so that the host can correct it.
  const pickTyped = () => {
    const next = typed && readHex(typed);
    if (next) pick(next);
    else if (!typed) setTyped(undefined);
  };
  // Copies the list with one part changed: 40 in the percent field calls `replace(3, 0.4)`, which
  // turns `[0, 255, 0, 1]` into `[0, 255, 0, 0.4]`. The cast is needed because `map` forgets that
  // there are four parts.
  const replace = (index: number, value: number) =>
    pick(rgba.map((part, at) => (at === index ? value : part)) as unknown as RgbaList);

  return (
    <div className={`${css.panel} ${className}`}>
      <ColorPicker
        format="hex"
        fullWidth
        size="sm"
        classNames={{ saturation: css.area! }}
        value={opaque(rgba)}
        onChange={(hex) => {
          // it also speaks up when it is only shown another colour
          if (hex.toLowerCase() !== opaque(rgba).toLowerCase()) pick(hexToRgba(hex));
        }}
      />
      <div className={css.numbers}>
        <TextInput
          size="xs"
          label="Hex"
          value={typed ?? rgbaToHex(rgba)}
          error={typed ? !readHex(typed) : false}
          onChange={(event) => setTyped(event.currentTarget.value)}
          onBlur={pickTyped}
          onKeyDown={(event) => {
            // A successful pick clears `typed`, so leaving the field afterwards doesn't pick the
            // same colour twice.
            if (event.key === "Enter") pickTyped();
          }}
          {...logged("ZdvColorPicekerPanel__zdv-color-picker-input-com")}
        />
        {CHANNELS.map((channel, index) => (
          <NumberField
            key={channel}
            size="xs"
            label={channel}
            min={0}
            max={255}
            allowDecimal={false}
            empty={0}
            value={Math.round(rgba[index] ?? 0)}
            onChange={(value) => replace(index, value)}
            {...logged("ZdvColorPicekerPanel__zdv-color-picker-input-com")}
          />
        ))}
        <NumberField
          size="xs"
          label="A"
          aria-label="不透明度"
          min={0}
          max={100}
          allowDecimal={false}
          empty={100}
          suffix="%"
          value={Math.round(rgba[3] * 100)}
          onChange={(value) => replace(3, value / 100)}
          {...logged("ZdvColorPicekerPanel__right-input")}
        />
      </div>
      <div className={css.presets}>
        <span className="label">系统推荐</span>
        {colorPresets[mode].map((preset) => (
          <button
            key={preset.join()}
            type="button"
            aria-label={rgbaToHex(preset)}
            className={css.swatch}
            style={{ "--color": rgbaToHex(preset) }}
            onClick={() => pick(preset)}
            {...logged("ZdvColorPicekerPanel__line_273", "line_273")}
          />
        ))}
      </div>
    </div>
  );
}

/**
 * Turns the exception for unreadable text into `undefined`, which serves both as the field's error
 * mark and as the reason not to pick.
 */
function readHex(text: string): RgbaList | undefined {
  try {
    return hexToRgba(text);
  } catch {
    return undefined; // still being typed
  }
}
