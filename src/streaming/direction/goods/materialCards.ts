import { observable, reaction, when } from "mobx";

import { GREEN_SCREEN_FILTER } from "#common/filters.ts";
import { ImageCallbackEvent } from "#common/media.ts";
import { OrderMove, SceneOrderMove } from "#common/sceneEditing.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  cardPlace,
  type CardRestriction,
  freePlace,
} from "#streaming/direction/goods/cardPlace.ts";
import { showGreenBackground } from "#streaming/direction/greenScreen/greenScreen.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { addOwnSource, webPicture } from "#streaming/direction/newSources/addSources.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { CardBizType } from "#streaming/state/cardBizType.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** A card as the service describes it. */
export interface CardData {
  liveId?: unknown;
  templateId?: unknown;
  itemId?: unknown;
  /** 1: only before a green screen. */
  cardApplyScene?: unknown;
  /** What such a card wants behind the host. */
  greenBackgroundUrl?: unknown;
  /** The first one is shown. */
  materials?: readonly { url?: unknown }[];
  restriction?: CardRestriction | undefined;
}

/** A card in the programme: its source and what it shows. */
interface MaterialSource {
  readonly sourceId?: string | undefined;
  readonly data?: CardData;
}

const materialMap = observable.map<CardBizType, MaterialSource>([], { deep: false });

/** The setting by which a card's source is known. */
const KIND = "card_kind";
const NAME = "信息卡图片";
const PLAYS = 2;
const ENDED = 3;
/** Nothing is told of a card that has gone before viewers had it. */
let forgetWaiting = () => {};

/** Shows the card of that kind as it is now: one source a kind, gone with the last material. */
export function showCard(kind: CardBizType, data: CardData): void {
  const before = materialMap.get(kind)?.data;
  rendererLogger.info(`View_FuncUse_UpdateMaterialCard_${kind}`);
  remember(kind, { data });
  const url = textOf(data.materials?.[0]?.url);
  const card = cardOf(kind);
  // another one's place and size would not do for it
  const isOfSameMaker = !before || "restriction" in before === "restriction" in data;
  const known = card && isOfSameMaker ? startedEngine().getSourceById(card.id) : undefined;
  if (kind === CardBizType.PRODUCT_CARD) forgetWaiting();
  if (card && !(url && known)) {
    const { uuid } = card;
    removeSourceFromScene(card); // no scene keeps an old one
    startedEngine().takeOffAir((_name, each) => each === uuid);
    remember(kind, { sourceId: undefined });
  }
  if (!url) {
    if (kind === CardBizType.PRODUCT_CARD) report(before ?? {}, ENDED);
    return;
  }
  const camera = greenCamera();
  if (isSameString(data.cardApplyScene, 1)) {
    if (data.greenBackgroundUrl) showGreenBackground(textOf(data.greenBackgroundUrl));
    if (!camera) toast.error("请先打开绿幕功能，再推送绿幕信息卡");
  }
  const source = known ?? addCard(kind, camera);
  if (!known || kind === CardBizType.PASTER_REAL) raiseSticker();
  source.change(webPicture(url));
  if (kind === CardBizType.PRODUCT_CARD)
    forgetWaiting = when(
      () => startedEngine().isSeen(source),
      () => report(data, PLAYS),
    );
}

/** The host has read that his sticker is seen: no card covers it. */
function raiseSticker(): void {
  const sticker = cardOf(CardBizType.PASTER_REAL);
  const orderP = OrderMove.ORDER_MOVE_TOP;
  if (sticker) sticker.scene?.moveOrderToTopOrBottom({ activeSource: sticker, orderP });
}

/** Cards and stickers go with the live for which they came. */
export function followCards({ streaming, material }: RootStore): () => void {
  return reaction(
    () => streaming.currentLiveDetail?.id,
    (now, before) => {
      if (!now) material.leaveLive();
      if (!before) return;
      for (const kind of Object.values(CardBizType)) if (cardOf(kind)) showCard(kind, {});
      for (const copy of allCards()) removeSourceFromScene(copy); // in scenes that were copied
      streaming.streamSdk?.takeOffAir((name) => name === NAME);
    },
  );
}

/** In any scene; also one that a page before this one has shown. */
function cardOf(kind: CardBizType): Source | undefined {
  const { sourceId = "" } = materialMap.get(kind) ?? {};
  const known = rootStore().streaming.streamSdk?.getSourceById(sourceId, true);
  return known ?? allCards().find(({ settings }) => settings[KIND] === kind);
}

export const isCardShown = (kind: CardBizType): boolean => cardOf(kind) !== undefined;

const allCards = (): readonly Source[] =>
  (rootStore().streaming.streamSdk?.scenes ?? [])
    .flatMap((scene) => scene.getSourceListFlat())
    .filter(({ settings }) => KIND in settings);

function remember(kind: CardBizType, news: MaterialSource): void {
  materialMap.set(kind, { ...materialMap.get(kind), ...news });
}

/** The front camera whose green screen is on. */
function greenCamera(): Source | undefined {
  const sources = startedEngine().getCurrentScene()?.getSourceListFlat() ?? [];
  return sources.find(
    ({ type, filters }) =>
      isCameraType(type) &&
      filters.some(
        (filter) =>
          filter.type === GREEN_SCREEN_FILTER &&
          isSameString(filter.getPropertyAndSettingValueByName("is_open"), true),
      ),
  );
}

/** In front of everything, or just before the camera that has the green screen. */
function addCard(kind: CardBizType, camera: Source | undefined): Source {
  const card = addOwnSource(SourceType.IMAGE, NAME, { [KIND]: kind });
  card.shouldSaveToCache(false);
  remember(kind, { sourceId: card.id });
  if (camera)
    startedEngine().getCurrentScene()?.moveOrder({
      activeSource: card,
      overSource: camera,
      isTop: true,
      orderP: SceneOrderMove.ORDER_MOVE_UP,
    });
  let isFirst = true;
  card.onImageChange(({ method }) => {
    if (method !== ImageCallbackEvent.SourceStartRendering) return;
    place(card, materialMap.get(kind)?.data ?? {}, isFirst);
    isFirst = false;
  });
  return card;
}

function place(card: Source, { restriction }: CardData, isFirst: boolean): void {
  const { displayPreview } = rootStore().streaming;
  if (!displayPreview) return;
  const { base_width, base_height } = startedEngine().getStreamSettings();
  const programme = { width: Number(base_width), height: Number(base_height) };
  const taken = allCards().flatMap((each) =>
    each !== card && each.scene === card.scene && each.visible ? (each.box ?? []) : [],
  );
  const transform = restriction
    ? cardPlace(card.getSize(), programme, restriction, { isFirst, taken })
    : isFirst && card.box && { 位置: freePlace(card.box, taken, programme) };
  if (transform) displayPreview.setSourceTransformInfo(card, JSON.stringify(transform));
  if (restriction?.editorArea)
    displayPreview.setSourceDragRestrictionInfo(card, {
      editor_area: restriction.editorArea,
      scale_control: { bProhibitScale: true },
    });
}

function report({ liveId, itemId, templateId }: CardData, playStatus: 2 | 3): void {
  const card = { liveId: textOf(liveId), itemId: textOf(itemId), templateId: textOf(templateId) };
  if (!card.liveId || !card.itemId) return;
  liveRoomApi
    .reportAiCardPlayStatus({ ...card, playStatus })
    .catch((error: unknown) => rendererLogger.info("[materials]report fail", error));
}
