import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import {
  type BeautyDocument,
  type BeautyVersion,
  chooseVersion,
} from "#renderer/remote/beauty/beautyDocument.ts";
import { type BeautyTables, beautyTables } from "#renderer/remote/beauty/beautyTables.ts";

const thisUser = () => ({
  userId: textOf(localStore.get(StoreKey.LOGIN_ID)),
  clientVersion: textOf(localStore.get(StoreKey.APP_VERSION)),
});

/** The version of the beauty configuration that this user gets; none of an unreadable document. */
export function ChoiceConfigversion(document: unknown): { ZDVPyxoFilterConfig?: BeautyVersion } {
  try {
    const chosen = chooseVersion(document as BeautyDocument, thisUser(), (reason) =>
      rendererLogger.info(`[ChoiceConfigversion] ${reason}`),
    );
    return { ZDVPyxoFilterConfig: chosen };
  } catch (error) {
    rendererLogger.info("[ChoiceConfigversion] fail", error);
    return {};
  }
}

/** The editor's tables for that version; empty without one. Fails on a malformed document. */
export function getFilterKeyMaps(document: unknown): BeautyTables {
  const { ZDVPyxoFilterConfig: version = { version: "" } } = ChoiceConfigversion(document);
  return beautyTables(version, thisUser().clientVersion, (pair) =>
    rendererLogger.info(`[Config handle add map error] ${JSON.stringify(pair)}`),
  );
}
