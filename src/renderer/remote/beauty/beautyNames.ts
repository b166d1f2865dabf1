import { mapKeys } from "lodash-es";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/**
 * The beauty filter's properties and settings between its own names and the editor's. All texts are
 * JSON. Other filters, and what cannot be read, give nothing: the text holds as it is then.
 */
export type Names = Readonly<Record<string, string>>;

interface Property {
  name: string;
  combo_list?: { name: string }[];
}

export const transformGetProperty = (given: {
  data: string;
  configMap: Names;
  filterType: string;
}) =>
  translate(given, "getproperty", (properties) =>
    (properties as Property[]).map((property) => {
      const name = nameIn(given.configMap, property.name);
      if (name === undefined) return property;
      const options = property.combo_list?.map((option) => ({
        ...option,
        name: lastPathSegment(option.name),
      }));
      return { ...property, name, ...(options && { combo_list: options }) };
    }),
  );

export const transformGetSettings = (given: {
  data: string;
  configMap: Names;
  filterType: string;
}) =>
  translate(given, "getsetting", (settings) => {
    const { configMap } = given;
    const entries = Object.entries(settings as object);
    const own = entries.filter(([key]) => nameIn(configMap, key) === undefined);
    const named = entries.filter(([key]) => nameIn(configMap, key) !== undefined);
    return {
      ...Object.fromEntries(own),
      ...Object.fromEntries(named.map(([key, value]) => [configMap[key], value])),
    };
  });

export const transformSetSettings = (given: {
  data: string;
  /** The editor's names to the filter's own. */
  invertConfigMap: Names;
  filterType: string;
}) =>
  translate(given, "setsetting", (settings) =>
    mapKeys(settings as object, (_, key) => nameIn(given.invertConfigMap, key) ?? key),
  );

/** What stands after the last point. */
export function lastPathSegment(path: string): string {
  return path.slice(path.lastIndexOf(".") + 1);
}

function nameIn(names: Names, key: string): string | undefined {
  return Object.hasOwn(names, key) ? names[key] : undefined;
}

function translate(
  { data, filterType }: { data: string; filterType: string },
  what: string,
  change: (content: unknown) => unknown,
): string | undefined {
  if (filterType !== BEAUTY_FILTER) return undefined;
  try {
    return JSON.stringify(change(JSON.parse(data)));
  } catch (error) {
    rendererLogger.error(`[Config handle transform ${what} error]`, error);
    return undefined;
  }
}
