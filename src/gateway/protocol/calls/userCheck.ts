import { call } from "#gateway/protocol/call.ts";

/** Whether the signed-in host may do something. */
export const userCheckCalls = {
  /** `uuid` is the token of a deep link; `result` true: it belongs to the signed-in host. */
  checkClientUser: call<{ uuid: string }, { result?: boolean }>(
    "vgate.orvessa.ovlive.portal.zdv.user.check",
    "1.0",
    { needs: ["uuid"] },
  ),
  checkPermission: call<{ permCode: string }, { data?: boolean }>(
    "vgate.orvessa.ovlive.portal.comm.perm.check",
    "1.0",
    { needs: ["permCode"] },
  ),
};
