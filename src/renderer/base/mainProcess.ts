import { shell } from "#platform/desktop/page/shell.ts";
import type {
  Answered,
  Asked,
  AskedWith,
  mainContract,
  MainNews,
  MessageBy,
  Said,
  SentBy,
} from "#windows/mainContract.ts";

/** A page's words to the main process, typed by their contract. */

type Main = typeof mainContract;

export const tellMain = <Channel extends Said<Main>>(
  channel: Channel,
  ...given: SentBy<Main["says"][Channel]>
): void => shell.post(channel, ...given);

/** For a message that was made elsewhere. */
export const passToMain = ([channel, ...given]: MessageBy<Main>): void =>
  shell.post(channel, ...given);

/** Returns what ends it. */
export const hearMain = <Channel extends keyof MainNews>(
  channel: Channel,
  listener: (given: MainNews[Channel]) => void,
): (() => void) => shell.on(channel, (given) => listener(given as MainNews[Channel]));

/** Fails with main's own failure. */
export const askMain = <Channel extends Asked<Main>>(
  channel: Channel,
  ...given: AskedWith<Main, Channel>
): Promise<Answered<Main, Channel>> =>
  shell.call(channel, ...given) as Promise<Answered<Main, Channel>>;

/** The page waits. */
export const askMainNow = <Channel extends Asked<Main>>(
  channel: Channel,
  ...given: AskedWith<Main, Channel>
): Answered<Main, Channel> => shell.callSync(channel, ...given) as Answered<Main, Channel>;
