import type { QvConfigKey } from "#common/qvConfig.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { type QvDocument, queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";

/** Milliseconds. */
const KNOWN_WAITS = 1500;

/**
 * A document for which the host waits: the engine's start, a window. When the documents' host is slow or
 * gone, the one of last time serves; what still comes is for the next.
 */
export async function queryKeptDocument(key: QvConfigKey): Promise<QvDocument | undefined> {
  const place = `document ${key}`;
  const known = safeJsonParse(localStorage.getItem(place)) as QvDocument | undefined;
  const asked = queryQvConfigByKey(key).then((document) => {
    if (document) localStorage.setItem(place, JSON.stringify(document));
    return document ?? known;
  });
  if (!known) return asked;
  const late = new Promise<QvDocument>((resolve) => setTimeout(resolve, KNOWN_WAITS, known));
  return Promise.race([asked, late]);
}
