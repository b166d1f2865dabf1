import { Slider } from "@mantine/core";

import { NumberField } from "#renderer/ui/NumberField.tsx";

import css from "#renderer/ui/SliderField.module.css";

/** A value set by feeling or by number. */
export function SliderField(props: {
  label?: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  disabled?: boolean;
  onChange(value: number): void;
  /** The host has let go of the slider, or has typed a number. */
  onChangeEnd?(value: number): void;
}) {
  const { label, value, min, max, step = 1, disabled = false } = props;
  const range = { value, min, max, step, disabled };
  return (
    <div className={css.field}>
      {label && <span className="label">{label}</span>}
      <Slider
        className="grow"
        {...range}
        thumbLabel={label ?? ""}
        onChange={props.onChange}
        onChangeEnd={(end) => props.onChangeEnd?.(end)}
      />
      <NumberField
        {...range}
        aria-label={label}
        w={72}
        onChange={(typed) => {
          props.onChange(typed);
          props.onChangeEnd?.(typed);
        }}
      />
    </div>
  );
}
