import { isSameString } from "#common/text.ts";
import type { Property } from "#platform/media/client/property.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

export function propertyOf(filter: FilterRecord, name: string | undefined): Property | undefined {
  return filter.property.find((property) => property.name === name);
}

/** As it is set, or else as the filter has it. */
export function valueOf(filter: FilterRecord, name: string): unknown {
  return filter.setting[name] ?? propertyOf(filter, name)?.value;
}

export const isOn = (filter: FilterRecord, name: string) =>
  isSameString(valueOf(filter, name), true);

/** To two decimals; 0 for what is no number. */
export function strengthOf(filter: FilterRecord, name: string): number {
  return rounded(Number(valueOf(filter, name) ?? 0) || 0);
}

export function rounded(value: number, decimals = 2): number {
  return Math.round(value * 10 ** decimals) / 10 ** decimals;
}

/** Whether it changes anything of the picture. */
export const isInUse = (filter: FilterRecord, name: string) => strengthOf(filter, name) !== 0;

export function rangeOf(property: Property | undefined): {
  min: number;
  max: number;
  step: number;
} {
  const { min_value: min = 0, max_value: max = 1, step_value: step } = property ?? {};
  return { min, max, step: step || (max - min) / 100 };
}
