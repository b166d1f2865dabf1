/*
 * Shows the controls for font, size, colours, alignment and style of the whole text. It keeps no
 * state of its own: values come from the format, and each choice goes out through onChange as just
 * the field that changed. The editor merges that into its format, and the new value returns as a
 * prop.
 */
import { Select, UnstyledButton } from "@mantine/core";
import { TextBIcon, TextItalicIcon, TextUnderlineIcon } from "@phosphor-icons/react";
import type { ComponentPropsWithRef } from "react";

import { FontSelect } from "#pages/sourceEdit/FontSelect.tsx";
import { logged } from "#pages/sourceEdit/logged.ts";
import { TextFontSizes, type TextFormat } from "#pages/sourceEdit/text/textFormat.ts";
import { ColorPopover } from "#renderer/ui/ColorPopover.tsx";
import { hexToRgba, rgbaArrayToObject } from "#renderer/ui/colorValues.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { Tip } from "#renderer/ui/Tip.tsx";

import css from "#pages/sourceEdit/text/text.module.css";

/**
 * The values are used as CSS text-align in the editor. Picking the current alignment again clears
 * a Mantine Select and yields null, which the toolbar turns into left.
 */
const ALIGNMENTS = [
  { value: "left", label: "左对齐" },
  { value: "center", label: "居中" },
  { value: "right", label: "右对齐" },
];
/**
 * Each key names a boolean field of the format, which its button reads for the pressed look and
 * sends back negated. The const assertion keeps the keys literal, so that they can index the
 * format.
 */
const STYLES = [
  { key: "bold", label: "加粗", letter: "B", icon: TextBIcon },
  { key: "italic", label: "斜体", letter: "I", icon: TextItalicIcon },
  { key: "underline", label: "下划线", letter: "U", icon: TextUnderlineIcon },
] as const;

/**
 * The controls share one log name; the letter is given only by the buttons that show one, and
 * tells them apart.
 */
const bar = (letter?: string) => logged("RichTextEditor__bar-item", undefined, letter);

/** How the whole text looks. */
export function TextToolbar(props: {
  format: TextFormat;
  /**
   * Receives only the changed fields, so the receiver has to merge them and not replace its
   * format.
   */
  onChange(changes: Partial<TextFormat>): void;
}) {
  const { format, onChange } = props;
  // A Select works with strings, so the sizes are converted here and the chosen one is turned back
  // into a number.
  const sizes = TextFontSizes.map(String);
  // A size that the list lacks is put in front of it as an option of its own. Without that, the
  // Select would have no entry for the current value and would look empty.
  const size = String(format.fontSize);
  return (
    <div className={css.toolbar}>
      <Tip label="字体">
        <FontSelect
          className="grow"
          value={format.fontFamily}
          onChange={(fontFamily) => onChange({ fontFamily })}
          {...bar()}
        />
      </Tip>
      <Tip label="字号">
        <Select
          w={68}
          aria-label="字号"
          data={sizes.includes(size) ? sizes : [size, ...sizes]}
          value={size}
          withCheckIcon={false}
          withScrollArea={false}
          comboboxProps={{ width: 176, position: "bottom-start" }}
          classNames={{ options: css.sizes! }}
          onChange={(chosen) => onChange({ fontSize: Number(chosen) })}
          {...bar()}
        />
      </Tip>
      <ColorButton label="字体颜色" color={format.color} onPick={(color) => onChange({ color })} />
      <ColorButton
        label="文本突出背景颜色"
        color={format.backgroundColor}
        mode="text"
        onPick={(backgroundColor) => onChange({ backgroundColor })}
      />
      <Tip label="对齐方式">
        <Select
          w={96}
          aria-label="对齐方式"
          data={ALIGNMENTS}
          value={format.align}
          onChange={(align) => onChange({ align: align ?? "left" })}
          {...bar()}
        />
      </Tip>
      {STYLES.map(({ key, label, letter, icon }) => (
        <IconButton
          key={key}
          icon={icon}
          label={label}
          size="sm"
          raised={format[key]}
          aria-pressed={format[key]}
          onClick={() => onChange({ [key]: !format[key] })}
          {...bar(letter)}
        />
      ))}
    </div>
  );
}

/** The letter is written in its colour, or stands on it. */
function ColorButton(props: {
  label: string;
  color: string;
  /**
   * Given when the colour lies behind the letter; without it the colour is that of the letter
   * itself. The key is left out for the popover, not passed as undefined.
   */
  mode?: "text";
  onPick(hex: string): void;
}) {
  // The popover takes its colour as an object of channels, so the hex value is converted on the
  // way in. What it reports has a hex form already and goes out unchanged.
  const { label, color, mode } = props;
  return (
    <ColorPopover
      color={rgbaArrayToObject(hexToRgba(color))}
      {...(mode && { mode })}
      onPick={({ hex }) => props.onPick(hex)}
    >
      <Letter label={label} color={color} mode={mode} />
    </ColorPopover>
  );
}

/** The popover hands it what opens it. */
function Letter(
  props: Omit<ComponentPropsWithRef<"button">, "color"> & {
    label: string;
    /**
     * The button's own color attribute is taken out of the props above, so that this required
     * string stands in its place.
     */
    color: string;
    mode: "text" | undefined;
  },
) {
  // The rest holds what the popover passes down, such as its ref and handlers, and must reach the
  // real button for a click to open anything. It is spread first, so the class and label set after
  // it win.
  const { label, color, mode, ...others } = props;
  return (
    <Tip label={label}>
      <UnstyledButton
        {...others} // among them an empty class
        className={css.letter}
        aria-label={label}
        data-marked={mode}
        {...bar("A")}
      >
        <b style={{ "--color": color }}>A</b>
      </UnstyledButton>
    </Tip>
  );
}
