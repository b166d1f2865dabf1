import { mapKeys, partition } from "lodash-es";

import { textOf } from "#common/textForm.ts";

/**
 * The beauty filter's settings under the names of the remote beauty configuration. `names` leads from
 * the filter's own name to that one; what it lacks keeps its name.
 */
export type Names = Readonly<Record<string, string>>;

interface NamedProperty {
  readonly name: string;
  readonly combo_list?: readonly { readonly name: string }[];
}

/** Choices lose the path before their last dot. */
export function renamedProperties(properties: readonly NamedProperty[], names: Names) {
  return properties.map((property) => {
    const name = names[property.name];
    if (name === undefined) return property;
    const choices = property.combo_list?.map((choice) => ({
      ...choice,
      name: textOf(choice.name).split(".").at(-1) ?? "",
    }));
    return { ...property, name, ...(choices?.length && { combo_list: choices }) };
  });
}

/** Renamed settings come last, so that one wins over a setting that had its new name before. */
export function renamedSettings(settings: Readonly<Record<string, unknown>>, names: Names) {
  const [renamed, others] = partition(
    Object.entries(settings),
    ([name]) => names[name] !== undefined,
  );
  return {
    ...Object.fromEntries(others),
    ...mapKeys(Object.fromEntries(renamed), (_, name) => names[name]),
  };
}
