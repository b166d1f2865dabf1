import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, isValueOf, textOf } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { publishPreviewSnapshot } from "#streaming/direction/goods/lightPublish.ts";
import { showCard } from "#streaming/direction/goods/materialCards.ts";
import { addOwnSource, webPicture } from "#streaming/direction/newSources/addSources.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { hostedPage } from "#windows/hostedPage.ts";

/** Cards that the host makes or chooses on the service's pages, and pictures for new goods. */
export const cardAnswers = answersTo(hostedPage, {
  says: {
    [IpcChannel.EVENT_LIGHT_PUBLISH]: () =>
      publishPreviewSnapshot(fieldsOf(localStore.get(StoreKey.LIGHT_PUBLISH_DATA))),

    [IpcChannel.EVENT_MATERIAL_CENTER_DATA](card) {
      const kind = textOf(card["bizType"]);
      if (isValueOf(CardBizType, kind)) showCard(kind, card);
    },

    [IpcChannel.EVENT_MARQUEE]({ type, result }) {
      const { url } = fieldsOf(result);
      if (!url) return;
      rendererLogger.info("[materials]createCommonImageSource sourceUrl", url);
      const name = type === "MARQUEE" ? "轮播条" : "信息卡";
      const picture = addOwnSource(SourceType.IMAGE, name, webPicture(textOf(url)));
      picture.setUneditable(false); // it is the host's from now on
    },
  },
});
