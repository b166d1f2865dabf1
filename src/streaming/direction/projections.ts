import { autorun, observable, reaction } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { RenderMode } from "#common/stream.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { hearMain } from "#renderer/base/mainProcess.ts";
import { closeWindow, openWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { recordProjectionClick } from "#renderer/base/usageRecords.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { Display, type DisplayBox } from "#streaming/sdk/models/display.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { programme } from "#streaming/sdk/programme.ts";
import { type Asker } from "#streaming/state/answers.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { type PageSize, projection } from "#windows/projection.ts";

/**
 * Windows that show a scene or a source, mostly on another screen. What each shows stands in the programme,
 * so it outlives this page; here is only by which window.
 */
interface Projection {
  readonly kind: ProjectionKind;
  /** By which its window is known. */
  readonly id: string;
  readonly display: Display;
  /** The scene that was edited when the host asked for a source's picture. */
  readonly scene: string | undefined;
  end(): void;
}

const MOST = 3;
const HEAD = 48;
/** Until the window tells its size. */
export const PLACE: DisplayBox = { x: 2, y: HEAD, width: 296, height: 529 };

/** By contents id of the window. */
const open = observable.map<number, Projection>(undefined, { deep: false });

const shownBy = ({ display }: Pick<Projection, "display">) =>
  programme().displays[display.getUUid() ?? ""];

export const isSceneProjected = ({ uuid }: Scene): boolean =>
  [...open.values()].some((each) => shownBy(each)?.scene === uuid);
export const isSourceProjected = ({ uuid }: Source): boolean =>
  [...open.values()].some((each) => shownBy(each)?.source === uuid);

export function openSceneProjection(scene: Scene): void {
  const others = startedEngine().scenes.filter((each) => each !== scene);
  if (others.filter(isSceneProjected).length >= MOST) {
    toast.error("最多可以对3个场景进行投屏");
    return;
  }
  // all scenes have one window: one that is open shows the new scene from now on
  [...open.values()].find(({ kind }) => kind === ProjectionKind.SCENE)?.display.show(scene);
  openProjection(ProjectionKind.SCENE, scene);
}

/** `scene`: whose layer it is. */
export function openSourceProjection(scene: Scene, source: Source): void {
  const others = scene.getSourceListFlat(true).filter((each) => each !== source);
  if (others.filter(isSourceProjected).length >= MOST) toast.error("最多可以对3个元素进行投屏");
  else openProjection(ProjectionKind.SOURCE, source);
}

function openProjection(type: ProjectionKind, { id, name }: Scene | Source): void {
  recordProjectionClick(type);
  openWindow(projection, { type, id, name });
}

export interface ProjectionPage {
  readonly type: ProjectionKind;
  readonly id?: string | undefined;
  readonly pageSize?: PageSize | undefined;
  readonly dpi?: number | undefined;
  readonly isFullScreen?: boolean | undefined;
}

/** A window tells where its picture belongs: when it has opened, and after each change. */
export function placeProjection(page: ProjectionPage, window: Asker<typeof projection>): void {
  const shown = open.get(window.id) ?? begin(page, window);
  if (shown) fitProjection(shown.display, page);
}

/** Below the window's head, or over all of a full screen. */
export function fitProjection(display: Display, page: ProjectionPage): void {
  const { pageSize, dpi, isFullScreen = false } = page;
  const top = isFullScreen ? 0 : HEAD;
  display.setPosition(PLACE.x, top);
  if (pageSize) display.resize(pageSize.width - 2 * PLACE.x, pageSize.height - top - 1);
  if (dpi) display.setDisplayDpi(dpi);
}

function begin(page: ProjectionPage, window: Asker<typeof projection>): Projection | undefined {
  const { type: kind, id = "" } = page;
  const isScene = kind === ProjectionKind.SCENE;
  // it was opened for one scene and went on to others: what an earlier page has left there counts
  const left = Object.values(programme().displays).find((each) => each.window === window.id);
  const { scenes } = startedEngine();
  const shown = isScene
    ? (scenes.find(({ uuid }) => uuid === left?.scene) ?? scenes.find((scene) => scene.id === id))
    : startedEngine().getSourceById(id, true);
  if (!shown) return undefined;
  const mode = isScene ? RenderMode.SCENE_PROJECTION : RenderMode.SOURCE_PROJECTION;
  const display = new Display(window.id, mode, devicePixelRatio, { ...PLACE }, shown);
  display.setBackgroundColor(28, 28, 30);
  const scene = isScene ? undefined : startedEngine().getCurrentScene()?.uuid;
  const told = { kind, id, display, scene };
  const begun = { ...told, end: autorun(() => followName(told, window)) };
  open.set(window.id, begun);
  return begun;
}

/** The window is called after what it shows, and closes with it. */
function followName(shown: Omit<Projection, "end">, window: Asker<typeof projection>): void {
  const { scene, source } = shownBy(shown) ?? {};
  const { scenes } = startedEngine();
  if (scenes.length === 0) return; // the engine is being built again
  const seen = source
    ? startedEngine().getSourceByUuid(source, true)
    : scenes.find(({ uuid }) => uuid === scene);
  if (!seen) closeWindows([shown]);
  else
    window.tell(IpcChannel.EVENT_PROJECTION_CHANGE_DATA, {
      id: shown.id,
      type: shown.kind,
      name: seen.name,
    });
}

export function endProjection(window: number): void {
  const shown = open.get(window);
  open.delete(window);
  shown?.end();
  shown?.display.destroy();
}

function closeWindows(list: readonly Pick<Projection, "id" | "kind">[]): void {
  for (const { id, kind } of list) closeWindow(projection, { id, type: kind });
}

/**
 * The picture of the scene that is edited goes with the host to the next one; pictures of its sources
 * close. Returns what ends it.
 */
export function followProjections({ streaming }: RootStore): () => void {
  const isReady = () => streaming.streamSdk?.currentScene !== undefined;
  const ends = [
    reaction(
      () => streaming.streamSdk?.currentScene?.uuid,
      (uuid, before) => {
        const scene = streaming.streamSdk?.currentScene;
        if (uuid && before && scene) moveProjectionToScene(before, scene);
      },
      // while the engine is built again there is none: the last one still counts
      { equals: (before, after) => after === undefined || before === after },
    ),
    // those that an earlier page has left
    reaction(
      isReady,
      (ready) => ready && tellWindow(projection, IpcChannel.EVENT_PROJECTION_RELAYOUT, {}),
      {
        fireImmediately: true,
      },
    ),
    // a window says goodbye itself, but one that was killed cannot
    hearMain(IpcChannel.CLOSE_WINDOW, ({ id }) => endProjection(id)),
  ];
  return () => {
    for (const end of ends) end();
  };
}

function moveProjectionToScene(from: string, scene: Scene): void {
  const projections = [...open.values()];
  closeWindows(projections.filter((each) => each.scene === from));
  for (const each of projections) if (shownBy(each)?.scene === from) each.display.show(scene);
}
