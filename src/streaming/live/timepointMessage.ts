/*
 * Reacts to the message that a product is now being presented, and to its end. takeTimepoint reads
 * the item and its extra fields, then works in independent steps: film, decoration, clock and,
 * last, a product snapshot with stricter conditions. Each step checks its own data, so a missing
 * film does not stop the clock.
 */
import { fieldsOf, isSameString, textOf } from "#common/text.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { dataOf } from "#renderer/remote/liveMessages/liveMessageHub.ts";
import { decorateForGoods } from "#streaming/direction/answers/aiDecoration.ts";
import {
  hideTimepointVideo,
  showTimepointVideo,
  startClock,
} from "#streaming/direction/goods/timepoint.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** The host talks about a product from now on: its film, room, card and clock, and pictures that prove that he shows it. */
export function takeTimepoint(message: PushMessage): void {
  const { streaming, timepointStore } = rootStore();
  const { itemId: item, desc, liveId, itemPic, extendVal } = dataOf(message);
  const extra = fieldsOf(extendVal);
  const itemId = textOf(item);
  const videoUrl = textOf(extra["itemMaterialUrl"]);
  rendererLogger.warn("[BeamMsg]event", "SHOW_TIMEPOINT", desc, itemId, videoUrl);
  // The engine is asked last, after both texts are known to be there.
  if (itemId && videoUrl && startedEngine().checkIsStreaming())
    showTimepointVideo({ itemId, videoUrl, materialId: textOf(extra["itemMaterialId"]) });

  decorateForGoods(item);
  const since = Number(extra["timepoint"]);
  // A missing timepoint gives NaN, which fails this test, so no clock starts. Otherwise the CDN
  // gap is taken off: 1000 with a gap of 30 starts from 970.
  if (since > 0) startClock(itemId, since - streaming.cdnTimeGap);

  // These extra fields hold JSON text keyed by item id: from {"42": "7"} item 42 picks "7".
  const entryOf = (name: string) => textOf(fieldsOf(safeJsonParse(textOf(extra[name])))[itemId]);
  const genFrom = entryOf("timeMovingTypeInfo");
  const wanted = streaming.terminalAIConfig?.["verifySupportType"];
  const isLandscape = isSameString(streaming.currentLiveDetail?.landscape, true);
  if (isLandscape || !itemId || !extra["playUrl"] || !genFrom || !isSameString(genFrom, wanted))
    return;
  // One picture or a list both end up as a list without blanks. Addresses that don't begin with
  // http get "https:" in front, which completes those that start with two slashes.
  const product = {
    liveId: textOf(liveId),
    itemId,
    contentType: "item",
    genFrom,
    contentId: entryOf("timeMovingContentId"),
    itemPic: (Array.isArray(itemPic) ? itemPic : [itemPic])
      .map(textOf)
      .filter(Boolean)
      .map((address) => (address.startsWith("http") ? address : `https:${address}`)),
  };
  // Stored before the engine is asked, so the product is already there when the snapshot is made.
  timepointStore.setSuspendingTimemovingInfo(product);
  startedEngine().doProductSnapshot(Number(itemId), Number(genFrom));
}

export function endTimepoint(): void {
  hideTimepointVideo();
  decorateForGoods(undefined);
}
