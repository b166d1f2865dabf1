import { isPlainObject } from "lodash-es";

/**
 * The form in which the experience tracker sends its records: the configuration as a query, then
 * all records in its field "msg", each a query of its own. So a record's values are encoded twice.
 * The order of the fields is the order in which they were set.
 */
export type Fields = Readonly<Record<string, unknown>>;

/** Configuration that steers the tracker and is not sent, beside all that begins with "plugin". */
const UNSENT = ["requiredFields", "maxUrlLength", "queueGlobalName", "debug"];

/** What is sent of a value: texts, numbers and flags as they are, maps and lists as JSON, else nothing. */
export function normalizeValue(value: unknown): string | number | boolean | undefined {
  if (typeof value === "string") return value || undefined;
  if (typeof value === "number" || typeof value === "boolean") return value;
  if (!Array.isArray(value) && !isPlainObject(value)) return undefined;
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

export function normalizeFields(fields: Fields): Fields {
  const entries = Object.entries(fields).map(([key, value]) => [key, normalizeValue(value)]);
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined)) as Fields;
}

export function sentConfiguration(config: Fields): Fields {
  const sent = Object.entries(config).filter(
    ([key]) => !UNSENT.includes(key) && !key.startsWith("plugin"),
  );
  return normalizeFields(Object.fromEntries(sent));
}

/** Fails for a text that is no valid Unicode. */
export function payloadText(configuration: Fields, records: readonly Fields[]): string {
  const messages = records.map(queryText).join("|");
  return `${queryText(configuration)}&msg=${encodeURIComponent(messages)}`;
}

function queryText(fields: Fields): string {
  return Object.entries(normalizeFields(fields))
    .map(([key, value]) => `${key}=${encodeURIComponent(String(value))}`)
    .join("&");
}

/**
 * As few payloads as possible, each shorter than `limit` where it holds more than one record.
 * `onBroken` is told of records that cannot be encoded; they are left out.
 */
export function payloadsOf(
  configuration: Fields,
  records: readonly Fields[],
  limit: number,
  onBroken: (error: Error, record: Fields) => void,
): string[] {
  try {
    const whole = payloadText(configuration, records);
    if (whole.length < limit) return [whole];
  } catch {
    // one of them is broken: it is found below
  }
  const payloads: string[] = [];
  let batch: Fields[] = [];
  let text = "";
  for (const record of records) {
    let longer: string;
    try {
      longer = payloadText(configuration, [...batch, record]);
      if (batch.length > 0 && longer.length >= limit) {
        payloads.push(text);
        batch = [];
        longer = payloadText(configuration, [record]);
      }
    } catch (error) {
      onBroken(error as Error, record);
      continue;
    }
    batch.push(record);
    text = longer;
  }
  return batch.length > 0 ? [...payloads, text] : payloads;
}
