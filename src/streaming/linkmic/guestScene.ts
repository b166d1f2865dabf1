import { compareStructural, reaction } from "mobx";

import { LinkMicType } from "#common/linkmic.ts";
import { SourceAddMode, SourceType } from "#common/sources.ts";
import { RenderMode } from "#common/stream.ts";
import { PREVIEW_STAGE_ID } from "#renderer/base/elementIds.ts";
import { copyLinkmicVideoSourceForProjection } from "#streaming/linkmic/projectionCopy.ts";
import { Scene } from "#streaming/sdk/models/scene.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { fitLinkmic, onWholePixels } from "#streaming/state/linkmicLayout.ts";
import { broadcastProjectionRelayout } from "#streaming/state/linkmicStore.ts";
import { openDisplay } from "#streaming/state/openDisplay.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Above the pictures of a contest, for its score and time. */
const SCORE_BAR = 48;

/**
 * The scene that shows the guests beside the preview. From now on the preview makes room for them; its
 * element and theirs carry the pictures along.
 */
export function createLinkmicScene(sceneName = "multi_linkmic_scene"): void {
  const { linkmic } = rootStore();
  if (linkmic.linkmicScene || !startedEngine().displayPreview) return;
  linkmic.linkmicScene = new Scene(startedEngine(), sceneName, false);
  relayoutLinkmicPanel();
}

/** An earlier page has left the place of its guests in the window; the new display takes it over. */
export function removeLeftPictures(): void {
  const [, close] = openDisplay(document.body, RenderMode.LINKMIC_RENDERING);
  close();
}

/** Call it whenever the room for the pictures has changed. */
export function relayoutLinkmicPanel(): void {
  const { linkmic } = rootStore();
  const stage = document.getElementById(PREVIEW_STAGE_ID);
  if (!stage || !linkmic.linkmicScene) return;
  const { width, height } = stage.getBoundingClientRect();
  const { BB_PK, BB_MULTI_PK } = LinkMicType;
  const isContest = linkmic.linkmicType === BB_PK || linkmic.linkmicType === BB_MULTI_PK;
  const y = isContest ? SCORE_BAR : 0;
  const room = { x: 0, y, width, height: height - y };
  linkmic.updatePanelByOriginPreviewBox(fitLinkmic(room, linkmic.seats, linkmic.isForSeveral));
}

/** The row of the guests' column in which a seat stands, from the top. */
export function rowOfSeat(index: number): number {
  const { linkmicType, linkmicPeersInfo } = rootStore().linkmic;
  return linkmicType === LinkMicType.BB_MULTI_PK ? index : linkmicPeersInfo.length - 1 - index;
}

/** Puts every guest's picture where his seat is. */
export function placeGuests(): void {
  const { linkmic } = rootStore();
  const { linkmicDisplay: display, linkmicDisplayBox, seats } = linkmic;
  if (!display) return;
  const tile = tileIn(onWholePixels(linkmicDisplayBox), devicePixelRatio, seats);
  for (const [index, seat] of linkmic.linkmicPeersInfo.entries()) {
    if (!seat?.source) continue;
    const info = {
      位置: { x: 0, y: rowOfSeat(index) * tile.height },
      ...filling(tile, seat.size),
    };
    display.setSourceTransformInfo(seat.source, JSON.stringify(info));
  }
}

/** Who has several guests sends each of them smaller pictures of another shape. Returns what ends it. */
export function followGuestSizes(): () => void {
  const { linkmic } = rootStore();
  return reaction(
    () => linkmic.linkmicPeersInfo.map((seat) => seat?.source?.pictureSize),
    (sizes) => {
      for (const [index, size] of sizes.entries()) if (size) linkmic.setSeat(index, { size });
      broadcastProjectionRelayout();
    },
    { equals: compareStructural },
  );
}

interface Size {
  readonly width: number;
  readonly height: number;
}

/** One of so many rows of a display, whose picture always has an even size. */
export function tileIn({ width, height }: Size, scale: number, rows: number): Size {
  const even = (value: number) => 2 * Math.round((value * scale) / 2);
  return { width: even(width), height: even(height) / rows };
}

const STRETCHED_TO_BOUNDS = 1;

/** A guest's picture over a whole tile: what is too much is cut off; faces are in the upper half. */
export function filling(tile: Size, { width, height }: Size = tile) {
  const factor = Math.min(width / tile.width, height / tile.height);
  const beside = Math.round((width - tile.width * factor) / 2);
  const above = Math.round((height - tile.height * factor) / 3);
  return {
    边框类型: STRETCHED_TO_BOUNDS,
    边框大小: tile,
    裁剪: { 左: beside, 右: beside, 上: above, 下: 2 * above },
  };
}

/** His first picture has come. */
export function showGuest(userId: string, width: number, height: number): void {
  const { linkmic } = rootStore();
  const index = linkmic.indexOfUser(userId);
  const seat = linkmic.linkmicPeersInfo[index];
  if (!linkmic.linkmicScene || !seat?.info) return;
  if (seat.source) linkmic.linkmicScene.removeSource(seat.source); // he has come back
  const source = Source.make(startedEngine(), {
    type: SourceType.VIDEO_FRAME,
    name: `multi_linkmic_source${userId}`,
    settings: { frame_width: width, frame_height: height, uuid: userId },
  });
  source.setExtraInfo(userId);
  source.shouldSaveToCache(false);
  linkmic.linkmicScene.addSource(source, undefined, SourceAddMode.ONLY_PREVIEW);
  linkmic.setSeat(index, { source, size: { width, height } });
  startedEngine().LinkMicRegisterVideoFrameSource(userId, source.bridge);
  placeGuests();
  copyLinkmicVideoSourceForProjection(source);
}
