/*
 * Shows a notice whose action opens the beauty page under the configured documents address.
 * Closing it writes true through the store's setter, and that stored value, not state of the
 * component's own, decides whether anything is rendered.
 */
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { Notice } from "#renderer/ui/Notice.tsx";

/** Where the camera's looks are explained, until the host closes it once and for all. */
export function BeautyDocBanner() {
  const [isHidden, setHidden] = useStoreValue(localStore, StoreKey.HIDE_MEIYAN_DOCUMENT_TIPS);
  if (isSameString(isHidden, true)) return null;
  return (
    <Notice
      action="查看"
      onAction={() => openExternal(`${settings.documentsAddress}/beauty`)}
      onClose={() => setHidden(true)}
    >
      如何使用美颜功能：《Orvessa主播美颜白皮书》
    </Notice>
  );
}
