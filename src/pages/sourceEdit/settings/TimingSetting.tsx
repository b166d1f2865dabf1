import { NumberInput } from "@mantine/core";
import { useState } from "react";

import { logged } from "#pages/sourceEdit/logged.ts";
import type { Property } from "#platform/media/client/property.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/settings/settings.module.css";

const LONGEST = 3_600_000;
/** How long a slide stands and how long it takes to change, in milliseconds. */
const TIMINGS: Record<string, { least: number; refusal: string }> = {
  slide_time: { least: 50, refusal: "请输入50到3600000的数字" },
  transition_speed: { least: 0, refusal: "请输入0到3600000的数字" },
};
export const isTiming = (name: string) => Object.hasOwn(TIMINGS, name);

/** A time that counts when the host leaves the field or presses Enter; one out of range is refused, and the last one comes back. */
export function TimingSetting(props: {
  property: Property;
  value: number;
  onChange(value: number): void;
}) {
  const { property, value, onChange } = props;
  const [typed, setTyped] = useState<number | string>();
  const { least = 0, refusal = "" } = TIMINGS[property.name] ?? {};
  const commit = () => {
    setTyped(undefined);
    if (typed === undefined || typed === value) return;
    if (typeof typed === "number" && typed >= least && typed <= LONGEST) onChange(typed);
    else toast.error(refusal);
  };
  return (
    <NumberInput
      className={css.wide}
      aria-label={property.desc}
      step={property.step_value ?? 1}
      value={typed ?? value}
      onChange={setTyped}
      onBlur={commit}
      onKeyDown={(event) => {
        if (event.key === "Enter") commit();
      }}
      {...logged("useCommonProps__line_191", "line_191")}
    />
  );
}
