import {
  appliesToVersion,
  type GrayRule,
  type GrayRuleContext,
  matchGrayRule,
} from "#common/grayRule.ts";
import { isTrueText } from "#common/text.ts";

/** A value of the remote configuration: always a text, with the type that it stands for. */
export interface ConfigItem {
  id: string;
  value: string;
  /** "bool" when it is missing; a text stays as it is under any other name. */
  type?: "bool" | "int" | "double" | "float" | "int64" | "json" | (string & {});
  /** For whom it holds. */
  metaData?: GrayRule;
  /** Holds for the others. */
  negativeValue?: string;
  zirraCrowds?: readonly string[];
  banZirraCrowds?: readonly string[];
}

/** Values of any type as items, as the engine takes its switches. */
export function toConfigItems(
  values: Readonly<Record<string, { value: unknown; type?: string }>>,
): ConfigItem[] {
  return Object.entries(values).map(([id, { value, type = "bool" }]) => ({
    id,
    value: typeof value === "string" ? value : JSON.stringify(value),
    type,
  }));
}

const readers: Record<string, (text: string) => unknown> = {
  bool: isTrueText,
  int: Number,
  double: Number,
  float: Number,
  int64: BigInt, // keeps every digit
  json: (text) => JSON.parse(text),
};

function read({ value, type = "bool" }: ConfigItem): unknown {
  try {
    return Object.hasOwn(readers, type) ? readers[type]!(value) : value;
  } catch {
    return undefined;
  }
}

/** The items' values by id, laid over the defaults; `keys` names the items wanted. */
export function parseConfigItems(
  items: readonly ConfigItem[] | undefined,
  {
    defaultData = {},
    keys = [],
  }: { defaultData?: Readonly<Record<string, unknown>>; keys?: readonly string[] } = {},
): Readonly<Record<string, unknown>> {
  if (!Array.isArray(items) || items.length === 0) return defaultData;
  const wanted = (items as readonly ConfigItem[]).filter(
    ({ id }) => keys.length === 0 || keys.includes(id),
  );
  return { ...defaultData, ...Object.fromEntries(wanted.map((item) => [item.id, read(item)])) };
}

/** What an item says to that user; nothing when it says nothing to him. */
export function itemFor(
  { id, type, value, metaData, negativeValue }: ConfigItem,
  context: GrayRuleContext,
): Pick<ConfigItem, "id" | "type" | "value"> | undefined {
  const said = (text: string) => ({ id, value: text, ...(type !== undefined && { type }) });
  if (!metaData) return said(value);
  if (!appliesToVersion(metaData, context.version)) return undefined;
  if (matchGrayRule(metaData, context)) return said(value);
  return negativeValue === undefined ? undefined : said(negativeValue);
}
