import { type FailureRecord, messageOf, RESPONSE_TYPE } from "#gateway/client/vgate/record.ts";
import { sendCall } from "#gateway/client/vgateClient.ts";
import type { CurrentUser } from "#gateway/protocol/calls/account.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";

/** Who is signed in; an empty `userNumId` when nobody is. Fails with a text when the gateway does. */
export async function queryCurrentUser(): Promise<CurrentUser> {
  const { api, v } = gatewayCalls.getUserSimple;
  try {
    const { data } = await sendCall({ api, v, needLogin: false });
    const { userNumId = "", nick = "" } = (data ?? {}) as Partial<CurrentUser>;
    return { userNumId, nick };
  } catch (error) {
    const { retType, ret } = error as FailureRecord;
    if (retType === RESPONSE_TYPE.SESSION_EXPIRED) return { userNumId: "", nick: "" };
    throw messageOf(ret[0]);
  }
}
