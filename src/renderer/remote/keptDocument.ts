import type { QvConfigKey } from "#common/qvConfig.ts";
import { lastAnswersStore } from "#renderer/base/stores.ts";
import { type QvDocument, queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";

/** Milliseconds. */
const KNOWN_WAITS = 1500;

/**
 * A document for which the host waits: the engine's start, a window. When the documents' host is slow or
 * gone, the one of last time serves; what still comes is for the next.
 */
export async function queryKeptDocument(key: QvConfigKey): Promise<QvDocument | undefined> {
  const known = lastAnswersStore.get("documents")?.[key];
  const asked = queryQvConfigByKey(key).then((document) => {
    if (document) lastAnswersStore.setMember(`documents.${key}`, document);
    return document ?? known;
  });
  if (!known) return asked;
  const late = new Promise<QvDocument>((resolve) => setTimeout(resolve, KNOWN_WAITS, known));
  return Promise.race([asked, late]);
}
