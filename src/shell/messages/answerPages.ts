/*
 * Registers one handler for each channel of a contract, `says` rows as one-way messages and `asks`
 * rows as calls. Both kinds pass through the same wrapper, which reads the sent values by the
 * row's description and then runs the answer kept under the channel's name. When a value is
 * missing, the channel and the gaps are logged and the answer does not run.
 */
import type { Logger } from "#common/logger.ts";
import { fieldsOf } from "#common/text.ts";
import type { Messages, Sender } from "#platform/desktop/main/contract.ts";
import { readRecord } from "#windows/contract.ts";
import type {
  Answered,
  Asked,
  Given,
  MainContract,
  mainContract,
  ReadBy,
  Said,
} from "#windows/mainContract.ts";

/** Main's end of a contract with the pages: whoever leaves a row without an answer does not compile. */
export type AnswersTo<C extends MainContract> = {
  readonly [Channel in Asked<C> | Said<C>]: Channel extends Asked<C>
    ? (
        given: ReadBy<C["asks"][Channel]["given"]>,
        sender: Sender,
      ) => Answered<C, Channel> | Promise<Answered<C, Channel>>
    : (given: ReadBy<C["says"][Channel]>, sender: Sender) => unknown;
};

/** What one part of main answers. */
export type MainAnswers = Partial<AnswersTo<typeof mainContract>>;

/** A message that lacks something is not acted on, and a question gets no answer. */
export function answerPages<C extends MainContract>(
  line: Pick<Messages, "on" | "handle">,
  { says, asks }: C,
  answers: AnswersTo<C>,
  log: Logger,
): void {
  // The loops below know a channel as a plain string, so the types per channel are dropped here.
  // At run time the reading in `readSent` stands in their place.
  const acts = answers as Readonly<Record<string, (given: unknown, sender: Sender) => unknown>>;
  const act =
    (channel: string, given: Given = {}) =>
    (sender: Sender, ...sent: unknown[]) => {
      const { read, missing } = readSent(given, sent);
      if (missing.length === 0) return acts[channel]?.(read, sender);
      log.error("[ipc main handler]", channel, "came without", missing.join(", "));
      return undefined;
    };
  for (const [channel, given] of Object.entries(says)) line.on(channel, act(channel, given));
  for (const [channel, { given }] of Object.entries(asks))
    line.handle(channel, act(channel, given));
}

function readSent(given: Given, sent: readonly unknown[]) {
  // A row described as a record is read from the first value alone; whatever is sent after it is
  // ignored.
  if (!isList(given)) return readRecord(given, fieldsOf(sent[0]));
  const read = given.map((kind, index) => kind.read(sent[index]));
  // Gaps are named by position. If both values of a two-value row read as undefined and the second
  // has `mayMiss`, the result is `value 0` alone.
  const missing = given.flatMap(({ mayMiss }, index) =>
    read[index] === undefined && !mayMiss ? [`value ${index}`] : [],
  );
  return { read, missing };
}

const isList = (given: Given): given is Extract<Given, readonly unknown[]> => Array.isArray(given);
