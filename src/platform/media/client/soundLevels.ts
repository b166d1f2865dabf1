import { client } from "#platform/media/client/pageClient.ts";

/** How loud a source is now and was at its last peak, 0 to 1; any page may look as often as it draws. */
export const soundLevelOf = (source: string): readonly [peak: number, hold: number] =>
  client.soundLevelOf(source);
