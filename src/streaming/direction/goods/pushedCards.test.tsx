import { expect, test } from "vitest";

import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import { showCard } from "#streaming/direction/goods/materialCards.ts";
import { followProductCards, showProductCard } from "#streaming/direction/goods/pushedCards.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { createRootStore, rootStore } from "#streaming/state/rootStore.tsx";

/** The program begins, with none of the cards that its last run has shown. */
function start(): () => void {
  localStore.delete(StoreKey.SHOWN_CARDS);
  const store = createRootStore();
  store.streaming.streamSdk = startTestEngine();
  store.streaming.streamSdk.addSceneByName("场景");
  return followProductCards(store);
}
const shown = () => rootStore().streaming.streamSdk?.getCurrentScene()?.sources ?? [];
/** The service names the newest card as often as it is asked. */
function hear(itemId: string): number {
  showProductCard({ liveId: "1", itemId, infoCards: [{ picUrl: `http://a.example/${itemId}` }] });
  return shown().length;
}

test("a card of goods comes back with the next start, unless the host has deleted it", () => {
  let end = start();
  expect(hear("1")).toBe(1);
  end();

  end = start();
  expect(hear("1")).toBe(1);
  removeSourceFromScene(shown()[0]!);
  expect(hear("1")).toBe(0);
  end();

  end = start();
  expect(hear("1")).toBe(0);
  showCard(CardBizType.PRODUCT_CARD, { materials: [{ url: "http://a.example/own" }] }); // his own
  expect(hear("1")).toBe(1);
  expect(shown()[0]!.settings["input"]).toContain("own");
  expect(hear("2")).toBe(1);
  end();

  end = start();
  expect(hear("2")).toBe(1);
  end();
});
