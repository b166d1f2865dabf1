import { reaction } from "mobx";

import { EnableState } from "#common/live.ts";
import { type Fields, fieldsOf, isSameString, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import type { CardRestriction } from "#streaming/direction/goods/cardPlace.ts";
import { type CardData, isCardShown, showCard } from "#streaming/direction/goods/materialCards.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { oncePictureIsThere } from "#streaming/state/pictureIsThere.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Cards and stickers that the service puts over the picture by itself. */

const restrictionIn = (text: unknown): CardRestriction => fieldsOf(safeJsonParse(textOf(text)));

/** Told of by a push message, by a poll, or by both: shown once. */
export function showProductCard(card: Fields): void {
  const { material } = rootStore();
  const key = [card["liveId"], card["itemId"], card["effectiveTime"]].map(textOf).join("-");
  if (material.hasHadCard(key)) return;
  showCard(CardBizType.PRODUCT_CARD, productCard(card));
  material.keepShownCard(key);
}

/** Returns what ends it. */
export function followProductCards({ material, streaming }: RootStore): () => void {
  const ends = [
    reaction(
      () => material.productInfoCard,
      (card) => card && oncePictureIsThere(showProductCard)(card),
    ),
    reaction(
      () => streaming.streamSdk?.currentScene && isCardShown(CardBizType.PRODUCT_CARD),
      (isShown, wasShown) => wasShown && isShown === false && material.keepRemovedCard(),
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}

export function showSticker({ liveId, mode, picUrl, extMap }: Fields): void {
  const isLandscape = startedEngine().getStreamSettings()["IsLandscape"];
  if (isSameString(isLandscape, true)) return;
  showCard(CardBizType.PASTER_REAL, {
    liveId: textOf(liveId),
    cardApplyScene: "0",
    materials: isSameString(mode, EnableState.ENABLE) ? [{ url: picUrl }] : [],
    restriction: restrictionIn(fieldsOf(extMap)["extendInfo"]),
  });
}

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
