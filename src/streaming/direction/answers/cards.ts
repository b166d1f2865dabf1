import { IpcChannel } from "#common/ipcChannel.ts";
import { EnableState } from "#common/live.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isValueOf, type Fields, fieldsOf, isSameString, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { CardRestriction } from "#streaming/direction/goods/cardPlace.ts";
import { publishPreviewSnapshot } from "#streaming/direction/goods/lightPublish.ts";
import { type CardData, showCard } from "#streaming/direction/goods/materialCards.ts";
import { addOwnSource, webPicture } from "#streaming/direction/newSources/addSources.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import type { Handlers } from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const restrictionIn = (text: unknown): CardRestriction => fieldsOf(safeJsonParse(textOf(text)));

/** Cards over the picture, from the service's pages and from its own schedule, and pictures for new ones. */
export const cards: Handlers = {
  [IpcChannel.EVENT_LIGHT_PUBLISH]: () =>
    publishPreviewSnapshot(fieldsOf(localStore.get(StoreKey.LIGHT_PUBLISH_DATA))),

  [IpcChannel.EVENT_INFOCARD_DATA]({ info }) {
    const { material } = rootStore();
    const card = fieldsOf(info);
    const key = [card["liveId"], card["itemId"], card["effectiveTime"]].map(textOf).join("-");
    if (material.productInfoCardHistory.includes(key)) return;
    material.productInfoCardHistory = [...material.productInfoCardHistory, key];
    showCard(CardBizType.PRODUCT_CARD, productCard(card));
  },

  [IpcChannel.EVENT_PASTER_REAL]({ info }) {
    const isLandscape = rootStore().streaming.streamSdk?.getStreamSettings()["IsLandscape"];
    if (isSameString(isLandscape, true)) return;
    const { liveId, mode, picUrl, extMap } = fieldsOf(info);
    showCard(CardBizType.PASTER_REAL, {
      liveId: textOf(liveId),
      cardApplyScene: "0",
      materials: isSameString(mode, EnableState.ENABLE) ? [{ url: picUrl }] : [],
      restriction: restrictionIn(fieldsOf(extMap)["extendInfo"]),
    });
  },

  [IpcChannel.EVENT_MATERIAL_CENTER_DATA](card) {
    const kind = textOf(card["bizType"]);
    if (isValueOf(CardBizType, kind)) showCard(kind, card);
  },

  [IpcChannel.EVENT_MARQUEE]({ type, result }) {
    const { url } = fieldsOf(result);
    if (!url) return;
    rendererLogger.info("[materials]createCommonImageSource sourceUrl", url);
    const name = type === "MARQUEE" ? "轮播条" : "信息卡";
    const picture = addOwnSource(SourceType.IMAGE, name, webPicture(url));
    picture?.setUneditable(false); // it is the host's from now on
  },
};

function productCard(card: Fields): CardData {
  const pictures = Array.isArray(card["infoCards"]) ? card["infoCards"].map(fieldsOf) : [];
  const { liveId, templateId, itemId, cardApplyScene, itemPicUrl } = card;
  const isGreen = isSameString(cardApplyScene, 1);
  return {
    liveId,
    templateId,
    itemId,
    cardApplyScene,
    greenBackgroundUrl: isGreen ? pictures[0]?.["picUrl"] : undefined,
    materials: isGreen ? [{ url: itemPicUrl }] : pictures.map(({ picUrl }) => ({ url: picUrl })),
    restriction: restrictionIn(card["extendInfo"]),
  };
}
