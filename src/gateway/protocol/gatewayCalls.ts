import { groupBy } from "lodash-es";

import type { AnswerOf, CallRow, GatewayCall, RequestOf } from "#gateway/protocol/call.ts";
import { accountCalls } from "#gateway/protocol/calls/account.ts";
import { customTemplateCalls } from "#gateway/protocol/calls/customTemplate.ts";
import { greenMaterialCalls } from "#gateway/protocol/calls/greenMaterial.ts";
import { keyCalls } from "#gateway/protocol/calls/keys.ts";
import { linkMicCalls } from "#gateway/protocol/calls/linkMic.ts";
import { liveConfigCalls } from "#gateway/protocol/calls/liveConfig.ts";
import { liveGameCalls } from "#gateway/protocol/calls/liveGame.ts";
import { liveRoomCalls } from "#gateway/protocol/calls/liveRoom.ts";
import { textMaterialCalls } from "#gateway/protocol/calls/textMaterial.ts";
import { userCheckCalls } from "#gateway/protocol/calls/userCheck.ts";

/**
 * Every call that the program makes. Those that share an API and a version are told apart by their fixed
 * fields.
 */
export const gatewayCalls = {
  ...accountCalls,
  ...keyCalls,
  ...liveConfigCalls,
  ...liveRoomCalls,
  ...customTemplateCalls,
  ...liveGameCalls,
  ...linkMicCalls,
  ...textMaterialCalls,
  ...greenMaterialCalls,
  ...userCheckCalls,
};

export type GatewayCallName = keyof typeof gatewayCalls;
/** What arrives as `data`, the fixed fields aside. */
export type GatewayRequest<Name extends GatewayCallName> = RequestOf<(typeof gatewayCalls)[Name]>;
/** What is answered as `data`. */
export type GatewayData<Name extends GatewayCallName> = AnswerOf<(typeof gatewayCalls)[Name]>;

/** `/h5/vgate.user.getusersimple/1.0/`: the path is in small letters whatever the API's name is. */
export function callPath({ api, v }: Pick<GatewayCall, "api" | "v">): string {
  return `/h5/${api.toLowerCase()}/${v.toLowerCase()}/`;
}

const callNames = Object.keys(gatewayCalls) as readonly GatewayCallName[];
const names = groupBy(callNames, (name) => callPath(gatewayCalls[name]));

/** The call that a request's path and data name. */
export function callAt(
  path: string,
  data: Readonly<Record<string, unknown>> = {},
): GatewayCallName | undefined {
  return names[path]?.find((name) => {
    const { fixed = {} }: CallRow = gatewayCalls[name];
    return Object.entries(fixed).every(([field, value]) => data[field] === value);
  });
}
