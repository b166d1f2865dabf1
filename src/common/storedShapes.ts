import { mapValues, pickBy } from "lodash-es";

import { isValueOf } from "#common/text.ts";

/**
 * What a stored value has to look like. An older build, an update or a hand may have left anything in the file:
 * what does not fit is read as nothing. Of a list, a map or a record only that part is missing, unless the rest
 * makes no sense without it.
 */
export type Shape<Type> = (value: unknown) => Type | undefined;

type Shapes = Readonly<Record<string, Shape<unknown>>>;
type ReadBy<Of> = Of extends Shape<infer Type> ? Type : never;
type Table = Readonly<Record<string, number | string>>;

/** Its readers know what to make of it. */
export const anything: Shape<unknown> = (value) => value;

/** The service gives some of its names as numbers. */
export const text: Shape<string> = (value) =>
  typeof value === "number" ? String(value) : typeof value === "string" ? value : undefined;

export const number: Shape<number> = (value) => (typeof value === "number" ? value : undefined);

/** A switch that the service or an older build has written as a text is one, too. */
export const flag: Shape<boolean> = (value) =>
  typeof value === "boolean"
    ? value
    : ["true", "false"].includes(value as string)
      ? value === "true"
      : undefined;

export const numberOrText: Shape<number | string> = (value) =>
  typeof value === "number" || typeof value === "string" ? value : undefined;

/** One of these and no other. */
export const word =
  <Word extends string>(...words: readonly Word[]): Shape<Word> =>
  (value) =>
    words.find((one) => one === value);

export const valueOf =
  <Of extends Table>(table: Of): Shape<Of[keyof Of]> =>
  (value) =>
    isValueOf(table, value) ? value : undefined;

export const either =
  <One, Other>(one: Shape<One>, other: Shape<Other>): Shape<One | Other> =>
  (value) =>
    one(value) ?? other(value);

const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** Whatever it holds. */
export const object: Shape<object> = (value) => (isObject(value) ? value : undefined);
export const members: Shape<Readonly<Record<string, unknown>>> = (value) =>
  isObject(value) ? value : undefined;

const isThere = <Type>(value: Type | undefined): value is Type => value !== undefined;

export const listOf =
  <Item>(item: Shape<Item>): Shape<readonly Item[]> =>
  (value) =>
    Array.isArray(value) ? value.map((one: unknown) => item(one)).filter(isThere) : undefined;

export const mapOf =
  <Item>(item: Shape<Item>): Shape<Readonly<Record<string, Item>>> =>
  (value) =>
    isObject(value) ? pickBy(mapValues(value, item), isThere) : undefined;

/** Members that it cannot do without, and others. What is not named here is kept as it is. */
export const record =
  // oxlint-disable-next-line typescript/no-generated-empty-object-type -- no others are what is meant
  <Needed extends Shapes, Others extends Shapes = Readonly<Record<never, never>>>(
    needed: Needed,
    others?: Others,
  ): Shape<RecordOf<Needed, Others>> =>
    (value) => {
      if (!isObject(value)) return undefined;
      const read = { ...value };
      for (const [name, shape] of Object.entries({ ...needed, ...others })) {
        const member = shape(value[name]);
        if (member !== undefined) read[name] = member;
        else if (Object.hasOwn(needed, name)) return undefined;
        else delete read[name];
      }
      return read as RecordOf<Needed, Others>; // each member has been looked at
    };

type RecordOf<Needed, Others> = { [Name in keyof Needed]: ReadBy<Needed[Name]> } & {
  [Name in keyof Others]?: ReadBy<Others[Name]>;
};
