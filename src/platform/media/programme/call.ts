import type { HostWord } from "#platform/media/programme/running.ts";

/** Whether others may see the host by what rests on that word of his: one who ends his live begins no call any more. */
export const mayMeet = ({ number, live, isEnding }: HostWord, word: number): boolean =>
  number === word && live !== undefined && !isEnding;
