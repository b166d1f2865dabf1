import { partition } from "lodash-es";

import type { Property, PropertyChoice } from "#platform/media/client/property.ts";

/** A phone has a source of its own; as a camera of this machine it gives no picture. */
const isPhone = (name: string) => /iphone|android/i.test(name);

/** What a list offers: what can be chosen first. */
export function choicesOf(
  { combo_list = [] }: Property,
  isCamera: boolean,
): readonly PropertyChoice[] {
  const named = combo_list.filter(({ name }) => name && !(isCamera && isPhone(name)));
  return partition(named, ({ enable }) => enable).flat();
}

/**
 * What of a list is set. A device may have another id today: then its name counts, which stands first. What
 * is not there now, an unplugged camera or a closed window, is named without its id (of a window also its
 * mark) and cannot be chosen.
 */
export function chosenOf(
  choices: readonly PropertyChoice[],
  value: unknown,
): PropertyChoice | undefined {
  const same = choices.find((choice) => choice.value === value);
  if (same || typeof value !== "string" || value === "") return same;
  return (
    choices.find(({ name }) => value.startsWith(`${name}:`)) ?? {
      name: value.replace(/(:@[\w-]+)?:[^:]*$/, ""),
      value,
      enable: false,
    }
  );
}
