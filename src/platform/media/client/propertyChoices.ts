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
