import { partition } from "lodash-es";

import type { SourceType } from "#common/sources/sourceType.ts";
import type { Property, PropertyChoice } from "#platform/media/client/property.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";

/** A phone has a source of its own; as a camera of this machine it gives no picture. */
const isPhone = (name: string) => /iphone|android/i.test(name);

/** What a list offers: what can be chosen first. */
export function choicesOf(
  { combo_list = [] }: Property,
  sourceType: SourceType | undefined,
): readonly PropertyChoice[] {
  const named = combo_list.filter(
    ({ name }) => name && !(isCameraType(sourceType) && isPhone(name)),
  );
  return partition(named, ({ enable }) => enable).flat();
}
