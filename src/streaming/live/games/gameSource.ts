import { GameChannel } from "#common/mainChannels.ts";
import { TransformAction } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import type { RunningGame } from "#common/storedValues.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { parseWindowInfos } from "#streaming/direction/editors/editWindows.ts";
import { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** By this name the game's window is known among the scene's elements. */
export const GAME_SOURCE = "弹幕互动游戏";

const GIVES_UP_AFTER = 30_000;
const after = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Looks for the game's window until it is there, and fills the height of the picture with it. */
export async function showGame(
  { game, scene: uuid }: Pick<RunningGame, "game" | "scene">,
  signal: AbortSignal,
): Promise<void> {
  const streamSdk = startedEngine();
  const scene = streamSdk.scenes.find((each) => each.uuid === uuid);
  if (!scene) return;
  const source = new Source(streamSdk, SourceType.WINDOW_CAPTURE, GAME_SOURCE);
  source.endsBy({ process: game });
  const window = await waitFor(1000, signal, () => findWindow(source, game));
  if (window === undefined) {
    rendererLogger.info("[Game]no window");
    source.bridge.Release();
    return;
  }
  source.change({ window, cursor: true, method: 2 });
  scene.addSource(source);
  source.setLocked(true);
  const size = await waitFor(200, signal, () => {
    const { width, height } = source.getSize();
    return Promise.resolve(width > 0 && height > 0 ? { width, height } : undefined);
  });
  const display = rootStore().streaming.displayPreview;
  if (!size || !display) return;
  const height = Number(streamSdk.getStreamSettings()["base_height"]);
  const width = (size.width * height) / size.height;
  display.setSourceTransformInfo(source, JSON.stringify({ 大小: { width, height } }));
  display.setSourceTransformType(source, TransformAction.HORIZONTAL_CENTER);
}

/** A window says little of whose it is: the names of the game's own programs do. */
async function findWindow(source: Source, game: number): Promise<string | undefined> {
  const programs = await askMain(GameChannel.PROGRAMS, game);
  const windows = parseWindowInfos(source.getSourceProperty());
  return windows.find(({ windowValue }) =>
    programs.some((program) => windowValue.endsWith(`:${program}.exe`)),
  )?.windowValue;
}

async function waitFor<Found>(
  every: number,
  signal: AbortSignal,
  look: () => Promise<Found | undefined>,
): Promise<Found | undefined> {
  const latest = Date.now() + GIVES_UP_AFTER;
  while (Date.now() < latest && !signal.aborted) {
    const found = await look();
    if (found !== undefined) return found;
    await after(every);
  }
  return undefined;
}
