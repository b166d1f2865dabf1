import { isSameString, textOf } from "#common/text.ts";
import type { WindowType } from "#common/windowType.ts";

/**
 * What travels between a window and the workbench, written down once: the window says and asks by it
 * (`renderer/base/workbench.ts`), the workbench answers (`streaming/state/answers.ts`), and whoever opens the
 * window or tells it something does so by it, too (`renderer/base/otherWindows.ts`). Whoever misspells a field
 * on either side does not compile, and what arrives is checked once, where it enters.
 */
export interface WindowContract {
  readonly type: WindowType;
  /** What the window is opened with. */
  readonly opened?: Fields;
  /** What it says to the workbench, one way. */
  readonly says?: Readonly<Record<string, Row>>;
  /** What it asks the workbench and waits for. */
  readonly asks?: Readonly<Record<string, Question>>;
  /** What the workbench tells it: what happens, once. */
  readonly hears?: Readonly<Record<string, Row>>;
  /**
   * What it shows of the programme. Nobody tells that by hand: `streaming/state/shownInWindows.ts` does, when
   * the window is there and after each change.
   */
  readonly shows?: Readonly<Record<string, Fields | Whole>>;
}

/**
 * A message with a record of checked fields, one whose payload is taken as it comes, or one that
 * travels under its own name with a list of values.
 */
export type Row = Fields | Whole | Named;
export type Fields = Readonly<Record<string, Kind<unknown>>>;

/** What a field must be. */
export interface Kind<Value> {
  /** The value as it is handed on; undefined where it is none of this kind. */
  read(given: unknown): Value | undefined;
  /** The message counts without it. */
  readonly mayMiss?: true;
}

export interface Question<Data extends readonly unknown[] = readonly unknown[], Answer = unknown> {
  /** For the compiler alone; never there. */
  readonly types?: { data: Data; answer: Answer };
}
export interface Whole<Payload = unknown> {
  readonly isWhole: true;
  /** For the compiler alone; never there. */
  readonly types?: { payload: Payload };
}
/** Main passes it on to the workbench under its own name. */
export interface Relayed<Payload = unknown> extends Whole<Payload> {
  readonly isRelayed: true;
}
export interface Named<Data extends readonly unknown[] = readonly unknown[]> {
  readonly isNamed: true;
  /** For the compiler alone; never there. */
  readonly types?: { data: Data };
}

export const text: Kind<string> = {
  read: (given) => (given === undefined || given === null ? undefined : textOf(given)),
};
export const number: Kind<number> = {
  read: (given) => (Number.isFinite(given) ? (given as number) : undefined),
};
export const flag: Kind<boolean> = {
  read: (given) => (given === undefined ? undefined : isSameString(given, true)),
};
/** Its fields are the sender's word: both ends name the same type. */
export const record = <Value extends object>(): Kind<Value> => ({
  read: (given) => (typeof given === "object" && given !== null ? (given as Value) : undefined),
});
export const list = <Item>(): Kind<readonly Item[]> => ({
  read: (given) => (Array.isArray(given) ? (given as Item[]) : undefined),
});
export const value = <Value>(): Kind<Value> => ({ read: (given) => given as Value });
export const oneOf = <const Value>(values: readonly Value[]): Kind<Value> => ({
  read: (given) => values.find((each) => each === given),
});
/** A record within another one, checked like it. */
export const part = <const F extends Fields>(fields: F): Kind<RecordOf<F>> => ({
  read(given) {
    if (typeof given !== "object" || given === null) return undefined;
    const { read, missing } = readRecord(fields, given as Given);
    return missing.length === 0 ? (read as RecordOf<F>) : undefined;
  },
});
/** A list keeps what is of that kind. */
export const oneOrMore = <Value>({ read }: Kind<Value>): Kind<Value | readonly Value[]> => ({
  read: (given) =>
    Array.isArray(given)
      ? given.map(read).filter((each): each is Awaited<Value> => each !== undefined)
      : read(given),
});
export const maybe = <Value>({ read }: Kind<Value>): Kind<Value> & { readonly mayMiss: true } => ({
  read,
  mayMiss: true,
});

export const question = <Data extends readonly unknown[], Answer>(): Question<Data, Answer> => ({});
export const whole = <Payload>(): Whole<Payload> => ({ isWhole: true });
export const relayed = <Payload = object>(): Relayed<Payload> => ({
  isWhole: true,
  isRelayed: true,
});
/** For messages that hosted pages and the engine know by these names too. */
export const named = <Data extends readonly unknown[]>(): Named<Data> => ({ isNamed: true });

type ValueOf<K> = K extends Kind<infer Value> ? Value : never;
type Optional<F extends Fields> = {
  [Name in keyof F]: F[Name] extends { readonly mayMiss: true } ? Name : never;
}[keyof F];
export type RecordOf<F extends Fields> = {
  readonly [Name in Exclude<keyof F, Optional<F>>]: ValueOf<F[Name]>;
} & { readonly [Name in Optional<F>]?: ValueOf<F[Name]> | undefined };

/** What travels with a message of that row. */
export type GivenOf<R> =
  R extends Named<infer Data>
    ? Data
    : R extends Whole<infer Payload>
      ? Payload
      : R extends Fields
        ? RecordOf<R>
        : never;
export type DataOf<Q> = Q extends Question<infer Data> ? Data : never;
export type AnswerOf<Q> = Q extends Question<infer _Data, infer Answer> ? Answer : never;

/** Nothing in what a window was opened with is sure: anybody may have opened it. */
export type OpenedWith<C extends WindowContract> = C["opened"] extends Fields
  ? Partial<RecordOf<C["opened"]>>
  : object;

export const isNamed = (row: Row): row is Named => "isNamed" in row && row.isNamed === true;
export const isRelayed = (row: Row): row is Relayed => "isRelayed" in row;
const isWhole = (row: Row): row is Whole => "isWhole" in row && row.isWhole === true;

/** What has arrived, as its row says; undefined, and a word to `complain`, when something is missing. */
export function readGiven(
  row: Row,
  given: unknown,
  complain: (missing: readonly string[]) => void,
): unknown {
  if (isNamed(row)) return Array.isArray(given) ? given : [];
  if (isWhole(row)) return given ?? {};
  const values = (typeof given === "object" && given !== null ? given : {}) as Given;
  const { read, missing } = readRecord(row, values);
  if (missing.length === 0) return read;
  complain(missing);
  return undefined;
}

type Given = Readonly<Record<string, unknown>>;

/** The record as its fields say, and which of them are missing or of another kind. */
export function readRecord(fields: Fields, values: Given) {
  const read: Record<string, unknown> = {};
  const missing: string[] = [];
  for (const [name, kind] of Object.entries(fields)) {
    const found = kind.read(values[name]);
    if (found !== undefined) read[name] = found;
    else if (!kind.mayMiss) missing.push(name);
  }
  return { read: read as Given, missing };
}
