import { call } from "#gateway/protocol/call.ts";

export interface CurrentUser {
  userNumId: string;
  nick: string;
  displayNick?: string;
}

/** Who is signed in. */
export const accountCalls = {
  getUserSimple: call<object, CurrentUser>("vgate.user.getUserSimple", "1.0"),
};
