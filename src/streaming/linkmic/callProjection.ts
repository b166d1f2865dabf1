import { IpcChannel } from "#common/ipcChannel.ts";
import { RenderMode } from "#common/stream.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { fitProjection, type ProjectionPage, PLACE } from "#streaming/direction/projections.ts";
import { filling, tileIn } from "#streaming/linkmic/guestScene.ts";
import { copyLinkmicVideoSourceForProjection } from "#streaming/linkmic/projectionCopy.ts";
import { Display } from "#streaming/sdk/models/display.ts";
import { Scene } from "#streaming/sdk/models/scene.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { projectedIds } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { projection } from "#windows/projection.ts";

/** The guests of a call under each other, in a window for another screen. */
export const callProjectionAnswers = answersTo(projection, {
  says: {
    [IpcChannel.EVENT_PROJECTION_PAGE_OPENED]: (page, { id }) => show(page, id),
    [IpcChannel.EVENT_PROJECTION_PAGE_RESIZE]: (page, { id }) => show(page, id),
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]({ type, id }) {
      if (type === ProjectionKind.LINKMIC && id === shownCall) end();
    },
  },
  meanwhile: {
    [IpcChannel.EVENT_PROJECTION_PAGE_OPENED]: "kept",
    [IpcChannel.EVENT_PROJECTION_PAGE_RESIZE]: "kept",
    [IpcChannel.EVENT_PROJECTION_PAGE_CLOSED]: "kept",
  },
});

const NAME_HEIGHT = 28;
// in the transform editor's lists
const SCALED_TO_HEIGHT = 5;
const TOP_LEFT = 0;
let display: Display | undefined;
/** The id of its scene. */
let shownCall: string | undefined;

function show(page: ProjectionPage, window: number): void {
  const { linkmic } = rootStore();
  const { linkmicScene: call } = linkmic;
  if (page.type !== ProjectionKind.LINKMIC || !call || page.id !== call.id) return;
  if (!linkmic.linkmicProjectionScene) {
    display?.destroy();
    const scene = new Scene(startedEngine(), "linkmic_scene_projection", false);
    linkmic.linkmicProjectionScene = scene;
    linkmic.note({ projected: call.id });
    shownCall = call.id;
    const mode = RenderMode.PROJECTION_LINKMIC_RENDERING;
    display = new Display(window, mode, devicePixelRatio, { ...PLACE }, scene);
    display.setBackgroundColor(0, 0, 0);
    for (const guest of call.sources) copyLinkmicVideoSourceForProjection(guest);
  }
  if (!display) return;
  fitProjection(display, page);
  placeCopies(display, page.dpi ?? devicePixelRatio);
}

function placeCopies(shown: Display, dpi: number): void {
  const { linkmicPeersInfo, linkmicProjectionScene: scene } = rootStore().linkmic;
  const guests = linkmicPeersInfo.filter((seat) => seat?.source);
  const tile = tileIn(shown.box ?? { width: 0, height: 0 }, dpi, Math.max(1, guests.length));
  for (const [row, guest] of guests.entries()) {
    const [picture, name] = projectedIds(String(guest?.info?.userId)).map((id) =>
      scene?.findSourceById(id),
    );
    const y = row * tile.height;
    const place = { 位置: { x: 0, y }, ...filling(tile, guest?.size) };
    if (picture) shown.setSourceTransformInfo(picture, JSON.stringify(place));
    if (!name) continue;
    // the plate may not have been drawn yet, so its own size is not asked for
    const info = {
      位置: { x: 8 * dpi, y: y + 8 * dpi },
      边框类型: SCALED_TO_HEIGHT,
      边框内对齐方式: TOP_LEFT,
      边框大小: { width: tile.width, height: NAME_HEIGHT * dpi },
    };
    shown.setSourceTransformInfo(name, JSON.stringify(info));
  }
}

function end(): void {
  const { linkmic } = rootStore();
  display?.destroy();
  display = undefined;
  linkmic.linkmicProjectionScene?.release();
  linkmic.linkmicProjectionScene = undefined;
  linkmic.note({ projected: undefined });
}
