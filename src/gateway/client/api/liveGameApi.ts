import { wrap } from "#gateway/client/api/wrappers.ts";
import { liveGameCalls } from "#gateway/protocol/calls/liveGame.ts";

/** Interactive games. */
export const liveGameApi = wrap(liveGameCalls);
