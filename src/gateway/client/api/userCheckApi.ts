import { send, wrap } from "#gateway/client/api/wrappers.ts";
import { userCheckCalls } from "#gateway/protocol/calls/userCheck.ts";

/** Whether the signed-in host may do something. */
export const userCheckApi = {
  ...wrap(userCheckCalls),
  /** `data` true: the intelligent card is not for him. */
  checkAiItemCardPermission: () => send(userCheckCalls.checkPermission, { permCode: "aiItemCard" }),
};
