import { wrap } from "#gateway/client/api/wrappers.ts";
import { keyCalls } from "#gateway/protocol/calls/keys.ts";

/** Keys for a short time that open the service's other doors. */
export const keyApi = wrap(keyCalls);
