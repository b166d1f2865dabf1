import { configDocuments } from "#gateway/client/api/documentIds.ts";
import { type ConfigDocument, fetchDocument } from "#gateway/client/api/fetchDocument.ts";
import { send, wrap } from "#gateway/client/api/wrappers.ts";
import { liveConfigCalls } from "#gateway/protocol/calls/liveConfig.ts";

type DocumentReader = keyof typeof configDocuments;

const documentReaders = Object.fromEntries(
  Object.entries(configDocuments).map(([name, id]) => [name, () => fetchDocument(id)]),
) as Record<DocumentReader, () => Promise<ConfigDocument>>;

/** Configuration documents, rights and settings of the host. */
export const liveConfigApi = {
  ...wrap(liveConfigCalls),
  ...documentReaders,

  /** The answer is the value itself: milliseconds. */
  fetchProcessExitTimeout: () => fetchDocument<unknown>(configDocuments.fetchProcessExitTimeout),

  queryPermissions: (names: readonly string[], options: { queryMain?: boolean } = {}) =>
    send(liveConfigCalls.queryPermissions, { needParams: names.join(","), ...options }),
  /** Whether two audio channels are the host's default. */
  queryDualChannelPermission: () =>
    send(liveConfigCalls.queryPermissions, { needParams: "enableDualChannel" }),
  updateLinkCallStatus: (allowed: boolean) =>
    send(liveConfigCalls.updateLinkCallStatus, { status: allowed ? "1" : "0" }),
  updateHideNick: (hidden: boolean) =>
    send(liveConfigCalls.updateHideNick, { hideNickStatus: hidden ? "1" : "0" }),
  queryZirraCrowds: async (zirraCrowdList: readonly string[]) =>
    (await send(liveConfigCalls.queryZirraCrowds, { zirraCrowdList })) ?? {},
};
