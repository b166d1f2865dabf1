import { NumberInput, type NumberInputProps } from "@mantine/core";
import { useState } from "react";

/** A number in a range. Only a number that lies in it is told: when the host leaves the field or presses Enter. */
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

  const commit = () => {
    const { min = -Infinity, max = Infinity } = others;
    const number = typed === "" ? NaN : Number(typed); // a lone "-" is none either
    const next = Number.isNaN(number) ? empty : Math.min(Math.max(number, min), max);
    setEdit(undefined);
    if (next !== value) onChange(next);
  };
  return (
    <NumberInput
      {...others}
      value={typed}
      onChange={(next) => setEdit({ of: value, typed: next })}
      onBlur={commit}
      onKeyDown={(event) => {
        if (event.key === "Enter") commit();
      }}
    />
  );
}
