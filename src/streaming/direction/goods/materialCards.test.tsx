import { expect, test, vi } from "vitest";

import { ImageCallbackEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { showCard } from "#streaming/direction/goods/materialCards.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("a card for which the service names no place leaves the sticker free that stands there", async () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  const scene = streamSdk.addSceneByName("场景")!;
  const places = new Map<Source, unknown>();
  streaming.displayPreview = {
    setSourceTransformInfo: (source: Source, info: string) => places.set(source, JSON.parse(info)),
  } as unknown as Display;
  const appear = async (kind: CardBizType, width: number, height: number) => {
    const before = new Set(scene.sources);
    showCard(kind, { materials: [{ url: `http://a.example/${kind}.png` }] });
    const card = scene.sources.find((source) => !before.has(source))!;
    main.report({ sources: { [card.uuid]: { width, height } } });
    const info = { method: ImageCallbackEvent.SourceStartRendering };
    main.tell({ type: NativeCallbackType.INPUT_IMAGE, owner: card.uuid, info });
    await Promise.resolve();
    return places.get(card);
  };
  expect(await appear(CardBizType.PASTER_REAL, 600, 100)).toEqual({ 位置: { x: 0, y: 0 } });
  expect(await appear(CardBizType.PRODUCT_CARD, 640, 320)).toEqual({ 位置: { x: 0, y: 838 } });
});

const show = (itemId: string, url?: string) =>
  showCard(CardBizType.PRODUCT_CARD, { liveId: "1", itemId, materials: url ? [{ url }] : [] });

test("the service hears of a card when viewers see it: in director mode when the host shows it to them", () => {
  const report = vi.spyOn(liveRoomApi, "reportAiCardPlayStatus").mockResolvedValue({});
  const told = () => report.mock.calls.map(([{ itemId, playStatus }]) => [itemId, playStatus]);
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");

  show("1", "http://a.example/1.png");
  show("1");
  expect(told()).toEqual([
    ["1", 2],
    ["1", 3],
  ]);

  streaming.toggleDirectorMode();
  show("2", "http://a.example/2.png");
  expect(told()).toHaveLength(2);
  streamSdk.executeDirectorTransition({ duration: 0 });
  expect(told().slice(2)).toEqual([["2", 2]]);
});
