import type { QvConfigKey } from "#common/qvConfig.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { type QvDocument, queryQvConfigByKey } from "#renderer/remote/qvConfig.ts";

/** Milliseconds. */
const KNOWN_WAITS = 1500;

/**
 * A document for which the engine's start waits. When its host is slow or gone, the one of an earlier start
 * serves; what still comes is for the next.
 */
export async function startDocument(key: QvConfigKey): Promise<QvDocument | undefined> {
  const place = `engineStart ${key}`;
  const known = safeJsonParse(localStorage.getItem(place)) as QvDocument | undefined;
  const asked = queryQvConfigByKey(key).then((document) => {
    if (document) localStorage.setItem(place, JSON.stringify(document));
    return document ?? known;
  });
  if (!known) return asked;
  const late = new Promise<QvDocument>((resolve) => setTimeout(resolve, KNOWN_WAITS, known));
  return Promise.race([asked, late]);
}
