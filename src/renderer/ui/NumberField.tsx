import { NumberInput, type NumberInputProps } from "@mantine/core";
import { useState } from "react";

/** How the field names a step by an arrow key. */
const STEPS: readonly string[] = ["increment", "decrement"];

/**
 * A number in a range. Only a number that lies in it is told: when the host leaves the field, presses Enter
 * or steps with the arrow keys.
 */
export function NumberField({
  value,
  onChange,
  empty = value,
  ...others
}: Omit<NumberInputProps, "value" | "onChange" | "defaultValue"> & {
  value: number;
  /** What a field left without a number stands for; without it the old value comes back. */
  empty?: number;
  onChange(value: number): void;
}) {
  // what is being typed counts only for the value that it is to replace
  const [edit, setEdit] = useState<{ of: number; typed: number | string }>();
  const typed = edit?.of === value ? edit.typed : value;

  const tell = (text: number | string) => {
    const { min = -Infinity, max = Infinity } = others;
    const number = text === "" ? NaN : Number(text); // a lone "-" is none either
    const next = Number.isNaN(number) ? empty : Math.min(Math.max(number, min), max);
    setEdit(undefined);
    if (next !== value) onChange(next);
  };
  return (
    <NumberInput
      {...others}
      value={typed}
      onChange={(next) => setEdit({ of: value, typed: next })}
      onValueChange={({ floatValue = "" }, { source }) => {
        if (STEPS.includes(source)) tell(floatValue);
      }}
      onBlur={() => tell(typed)}
      onKeyDown={(event) => {
        if (event.key === "Enter") tell(typed);
      }}
    />
  );
}
