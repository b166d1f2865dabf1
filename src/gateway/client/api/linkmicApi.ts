import { StoreKey } from "#common/storeKey.ts";
import { multiPkDocument } from "#gateway/client/api/documentIds.ts";
import { fetchDocument } from "#gateway/client/api/fetchDocument.ts";
import { send, wrap } from "#gateway/client/api/wrappers.ts";
import type { RequestOf } from "#gateway/protocol/call.ts";
import { linkMicCalls } from "#gateway/protocol/calls/linkMic.ts";
import { localStore } from "#renderer/base/stores.ts";

/** How contests of several hosts are laid out. */
export interface MultiPkConfig {
  configs?: readonly { id: string | number; configData: string }[];
  defaultConfigId?: string | number;
}

type Without<Name extends keyof typeof linkMicCalls, Field extends string> = Omit<
  RequestOf<(typeof linkMicCalls)[Name]>,
  Field
>;

/** Calls with other hosts and viewers, and the contests between hosts. */
export const linkmicApi = {
  ...wrap(linkMicCalls),

  createPk: ({
    pkType = 4,
    gameName = "",
    ...request
  }: Without<"createPk", "pkType" | "gameName"> &
    Partial<Pick<RequestOf<typeof linkMicCalls.createPk>, "pkType" | "gameName">>) =>
    send(linkMicCalls.createPk, { pkType, gameName, ...request }),
  reportSupportMultiLink: (request: RequestOf<typeof linkMicCalls.reportSupportMultiLink>) => {
    console.log("[vgate]reportSupportMultiLink", JSON.stringify(request));
    return send(linkMicCalls.reportSupportMultiLink, request);
  },
  /** Into the room that the host was in last. */
  checkMultiInvite: (request: Without<"checkMultiInvite", "channelId">) => {
    const channelId = localStore.get(StoreKey.LINK_MIC_LAST_CHANNELID);
    return send(linkMicCalls.checkMultiInvite, { ...request, ...(channelId && { channelId }) });
  },
  queryLinkageGame: (request: Partial<RequestOf<typeof linkMicCalls.queryLinkageGame>>) =>
    send(linkMicCalls.queryLinkageGame, { isRejoin: false, ...request }),
  getMultiPkConfig: () => fetchDocument<MultiPkConfig>(multiPkDocument),
};
