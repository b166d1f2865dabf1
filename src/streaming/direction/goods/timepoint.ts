import { reaction } from "mobx";

import { SourceType, INVISIBLE_SOURCE_MARK, TIMEPOINT_VIDEO_PREFIX } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { findFirstCameraIndex } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { addOnlineMediaSource } from "#streaming/direction/newSources/onlineMedia.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { untilHeSaysElse } from "#streaming/state/untilHeSaysElse.ts";

/** The service's film of a product, in the host's place while he talks about it: above his camera, below all else. */

export interface TimepointVideo {
  readonly itemId: string;
  readonly videoUrl: string;
  readonly materialId: string;
}

const POLL_EVERY = 5;

/** Counts what was said of goods and their films: an answer to a question from before the newest word is none any more. */
let words = 0;

const isFilmName = (name: string) => name.includes(TIMEPOINT_VIDEO_PREFIX);
const isFilm = ({ name }: { readonly name: string }) => isFilmName(name);

export function showTimepointVideo({ itemId, videoUrl, materialId }: TimepointVideo): void {
  const { streaming, timepointStore: shown } = rootStore();
  words++;
  if (!featureSwitchStore.isOn("enableClientMixStreamVideo")) return;
  if (isSameString(streaming.currentLiveDetail?.landscape, true)) return;
  if (itemId === shown.curItemId && shown.curVideoName) return;
  const kept = shown.curItemId ? undefined : filmOf(videoUrl);
  if (!kept) removeFilms();
  shown.take(itemId, videoUrl, materialId);
  if (kept) shown.curVideoName = kept.name;
  showInCurrentScene();
}

/** One that a page before this one has shown goes on. */
const filmOf = (videoUrl: string) =>
  startedEngine()
    .scenes.flatMap((scene) => scene.getSourceListFlat())
    .find((source) => isFilm(source) && source.settings.input === videoUrl);

/** Where there is no camera it waits for one. */
function showInCurrentScene(): void {
  const { streaming, timepointStore: shown } = rootStore();
  const layers = startedEngine().getCurrentScene()?.getSourceListFlat() ?? [];
  const camera = layers[findFirstCameraIndex(layers)];
  if (!camera || !shown.curVideoUrl || layers.some(isFilm)) return;
  const { curItemId: item_id, curVideoUrl: url, curMaterialId: material_id } = shown;
  const name = `${TIMEPOINT_VIDEO_PREFIX}_${INVISIBLE_SOURCE_MARK}_${crypto.randomUUID()}`;
  const isOnAir = startedEngine().isOnAir(isFilmName);
  addOnlineMediaSource({ type: SourceType.MEDIA, name, url, above: camera, isOnAir });
  shown.curVideoName = name;
  rendererLogger.info("[timepoint]showTimepointVideo", item_id, url);
  sendTrace(startedEngine(), "timepoint_video", {
    app_version: appInfo.version,
    user_id: appInfo.loginId,
    live_id: streaming.currentLiveDetail?.id,
    item_id,
    video_url: url,
    material_id,
  });
}

/** He talks about these goods since then; a page that comes after this one shows the same time. */
export function startClock(itemId: string, since: number): void {
  const liveId = rootStore().streaming.currentLiveDetail?.id ?? "";
  words++;
  localStore.set(StoreKey.EXPLAINED_GOODS, { liveId, itemId, since, isNamed: false });
  showClock(liveId);
}

function showClock(liveId: string): void {
  const goods = localStore.get(StoreKey.EXPLAINED_GOODS);
  if (goods?.liveId !== liveId) return;
  const seconds = Math.ceil((Date.now() - goods.since) / 1000);
  rootStore().timepointStore.setTimepointSeconds(seconds);
}

/** He talks about no goods any more. */
export function hideTimepointVideo(): void {
  words++;
  localStore.delete(StoreKey.EXPLAINED_GOODS);
  rootStore().timepointStore.setTimepointSeconds(-1);
  endFilm();
}

export function endFilm(): void {
  rootStore().timepointStore.reset();
  // also one that a page before this one has shown
  if (!removeFilms()) return;
  rendererLogger.info("[timepoint]hideTimepointVideo");
  startedEngine().saveCacheFile();
}

/** From all scenes, and from what viewers see. Whether there were any. */
function removeFilms(): boolean {
  const found = startedEngine().scenes.filter(removeFilm);
  startedEngine().takeOffAir(isFilmName);
  return found.length > 0;
}

function removeFilm(scene: Scene): boolean {
  const film = scene.findSourceByCb(isFilm);
  return film !== undefined && scene.removeSource(film);
}

/**
 * What the host talks about; nothing where a newer word has come meanwhile. `isOver`: about nothing any more. A
 * service may name only goods of which it has a film, so its silence ends none that it has never named.
 */
export async function askForTimepoint(liveId: string) {
  const before = words;
  const answer = await liveRoomApi.queryCurrentSpeaking({ liveId });
  if (words !== before) return undefined;
  const goods = localStore.get(StoreKey.EXPLAINED_GOODS);
  if (goods && !goods.isNamed && isSameString(goods.itemId, answer.itemId))
    localStore.set(StoreKey.EXPLAINED_GOODS, { ...goods, isNamed: true });
  return { ...answer, isOver: !answer.itemId && goods?.isNamed !== false };
}

let timepointInfoInterval: ReturnType<typeof setTimeout> | undefined;

export const endTimepointInfoPoll = (): void => clearTimeout(timepointInfoInterval);

/** The service is asked as often as it wants, until the push ends. */
export function startTimepointInfoPoll(liveId: string): void {
  const isOn = ["enableClientMixStreamVideo", "enableClientMixStreamVideoTimer"] as const;
  if (!isOn.every((name) => featureSwitchStore.isOn(name))) return;
  let seconds = POLL_EVERY;
  const wait = () => {
    endTimepointInfoPoll();
    const timer = setTimeout(() => {
      void ask().then((goesOn) => {
        // an end or another start has come meanwhile
        if (goesOn && timepointInfoInterval === timer) wait();
      });
    }, seconds * 1000);
    timepointInfoInterval = timer;
  };
  const holds = untilHeSaysElse(() => onAir.isSeen);
  const ask = async (): Promise<boolean> => {
    try {
      const answer = await askForTimepoint(liveId);
      if (!holds()) return false;
      if (!answer) return true;
      const { itemId, videoUrl, materialId, pollInterval, stopPoll, isOver } = answer;
      seconds = Number(pollInterval) || seconds;
      if (itemId && videoUrl)
        showTimepointVideo({ itemId, videoUrl, materialId: textOf(materialId) });
      else if (!itemId && !videoUrl && rootStore().timepointStore.curItemId)
        (isOver ? hideTimepointVideo : endFilm)();
      return !isSameString(stopPoll, true);
    } catch (error) {
      rendererLogger.error("[Timepoint]getTimepointInfo fail", error);
      return true;
    }
  };
  wait();
}

/** It goes with the host from scene to scene, and never stays on the air. Returns what ends it. */
export function followTimepoint({ streaming, timepointStore: shown }: RootStore): () => void {
  const ends = [
    reaction(
      () => {
        const scene = streaming.streamSdk?.currentScene;
        const layers = scene?.getSourceListFlat() ?? [];
        return shown.curVideoUrl && layers[findFirstCameraIndex(layers)] && scene?.uuid;
      },
      (scene) => scene && showInCurrentScene(),
    ),
    reaction(
      () => streaming.streamSdk?.currentScene && onAir.isSeen && streaming.currentLiveDetail?.id,
      (liveId) => {
        if (liveId) {
          showClock(liveId);
          startTimepointInfoPoll(liveId);
        } else if (liveId === false) hideTimepointVideo();
      },
      { fireImmediately: true },
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}
