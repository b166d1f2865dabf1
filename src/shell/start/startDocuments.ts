/*
 * Fetches what a start needs from outside and leaves it in the local store, where other code can
 * read it. Two remote documents, each with its own processor, and the probe for the intranet run
 * side by side; the promise completes when all are done.
 */
import { isPreEnvironment } from "#common/environment.ts";
import type { Logger } from "#common/logger.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { loadRemoteConfigs } from "#services/remoteConfig.ts";
import { startupConfigItems } from "#services/startupConfig.ts";

/** What the service wants every start to know, written into the default store. */
export async function loadStartDocuments(localStore: LocalStore, log: Logger): Promise<void> {
  // An empty main id falls through to the login id, since `||` skips empty text.
  const userId =
    textOf(localStore.get(StoreKey.MAIN_USER_ID)) || textOf(localStore.get(StoreKey.LOGIN_ID));
  await Promise.all([
    loadRemoteConfigs(
      [
        {
          key: "STARTUP_CONFIG",
          description: "启动qv配置",
          processor: (document) => localStore.setList(startupConfigItems(document, userId)),
        },
        {
          key: "BASIC_BLACK",
          description: "基础功能黑名单配置",
          // Kept as JSON text. Without a document or its list, `JSON.stringify` gives undefined,
          // and that is what `set` receives.
          processor: (document) =>
            localStore.set(
              StoreKey.HARDWARE_GRAPHICS_LIST,
              JSON.stringify(document?.["hardwareGraphicsList"]),
            ),
        },
      ],
      isPreEnvironment(localStore),
      log,
    ),
    isInIntranet().then((isInside) => localStore.set(StoreKey.IS_QST_NET, isInside)),
  ]);
}

/** Only the maker's own network has this document. */
async function isInIntranet(): Promise<boolean> {
  try {
    // The limit covers the reading of the body too; when it runs out, the catch below answers
    // false and the start goes on.
    const response = await fetch(`${settings.intranetAddress}/is_white_list.json`, {
      signal: AbortSignal.timeout(10_000),
    });
    return Boolean(((await response.json()) as { content?: unknown }).content);
  } catch {
    return false; // outside, the name leads nowhere
  }
}
