import type { Messages, Sender } from "#platform/desktop/main/contract.ts";
import { MediaChannel, type MediaOperations } from "#platform/media/protocol.ts";

type Answer<Operation> = Operation extends (...args: infer Args) => infer Result
  ? (...args: Args) => Result | Promise<Result>
  : never;

/** What main answers to some of the operations. It may need time for what a page gets at once. */
export type Answers<Names extends keyof MediaOperations> = {
  readonly [Name in Names]: Answer<MediaOperations[Name]>;
};

/** `join` alone has to know who asks. */
type AllAnswers = Answers<Exclude<keyof MediaOperations, "join">> & {
  join(from: Sender, account: unknown): unknown;
};

export function answerPages(
  messages: Messages,
  log: (text: string) => void,
  { join, ...answers }: AllAnswers,
): void {
  const carryOut = (from: Sender, name: unknown, args: unknown[]): unknown => {
    if (name === "join") return join(from, args[0]);
    const answer = Object.hasOwn(answers, String(name))
      ? (answers[name as keyof typeof answers] as (...args: unknown[]) => unknown)
      : undefined;
    if (!answer) throw new Error(`there is no operation "${String(name)}"`);
    return answer(...args);
  };
  messages.handle(MediaChannel.OPERATION, (from, name, ...args) => carryOut(from, name, args));
  messages.on(MediaChannel.OPERATION, (from, name, ...args) => {
    Promise.resolve()
      .then(() => carryOut(from, name, args))
      .catch((error: unknown) => log(`${String(name)} fails: ${String(error)}`));
  });
}
