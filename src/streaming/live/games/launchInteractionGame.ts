import { IpcChannel } from "#common/ipcChannel.ts";
import { IsvEntityStatus, IsvSource } from "#common/live.ts";
import { GameChannel, type GameStart, MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, textOf } from "#common/text.ts";
import { liveGameApi } from "#gateway/client/api/liveGameApi.ts";
import { askMain, hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { GAME_SOURCE, showGame } from "#streaming/live/games/gameSource.ts";
import { type Asker, answersTo } from "#streaming/state/answers.ts";
import { startedSdk } from "#streaming/state/startedSdk.ts";
import { hostedPage, type IsvWish } from "#windows/hostedPage.ts";

const IS_RUNNING_AFTER = 2500;
const HEARTBEAT = 30_000;

export const gameAnswers = answersTo(hostedPage, {
  says: {
    [IpcChannel.START_ISV](wish, page) {
      if (wish.source === IsvSource.GAME) void launchInteractionGame(wish, page);
    },
  },
  meanwhile: { [IpcChannel.START_ISV]: "kept" },
});

/** A game that viewers play by their comments: its program is started and its window shown in the scene. */
async function launchInteractionGame(
  { entityId, extra: given }: IsvWish,
  page: Asker<typeof hostedPage>,
): Promise<void> {
  const extra = fieldsOf(given);
  const tell = (status: IsvEntityStatus, msg?: string) =>
    page.tell(IpcChannel.UPDATE_ISV_ENTITY_STATUS, { entityId, status, ...(msg && { msg }) });
  const streamSdk = startedSdk();
  if (!streamSdk.checkIsStreaming()) {
    tell(IsvEntityStatus.DOWNLOADED, "请先推流再开启游戏");
    return;
  }
  const start: GameStart = {
    filePath: textOf(extra["filePath"]),
    appName: textOf(extra["appName"]),
    command: textOf(extra["command"]),
  };
  let game: number | undefined;
  try {
    game = await askMain(GameChannel.START, start);
  } catch (error) {
    tell(IsvEntityStatus.DOWNLOADED, error instanceof Error ? error.message : String(error));
    return;
  }
  if (game === undefined) {
    await reportMissing(textOf(entityId));
    tell(IsvEntityStatus.UNDOWNLOAD, "检测到您的游戏已被删除，请重新下载");
    return;
  }

  const scene = streamSdk.getCurrentScene();
  const run = new AbortController();
  const { signal } = run;
  const endListening = hearMain(GameChannel.ENDED, (id) => {
    if (id !== game) return;
    endListening();
    run.abort();
    scene?.removeSourceByName(GAME_SOURCE);
    localStore.set(StoreKey.CURRENT_GAME_ID, "");
    tell(IsvEntityStatus.DOWNLOADED);
  });
  const isShown = () => scene?.findSourceByName(GAME_SOURCE) !== undefined;
  const beat = { token: textOf(extra["token"]), interval: Number(extra["heartbeatInterval"]) };
  keepAlive(beat, { isShown, signal, end: () => tellMain(GameChannel.END, game) });

  setTimeout(() => {
    if (signal.aborted) return; // it has ended already
    localStore.set(StoreKey.CURRENT_GAME_ID, textOf(entityId));
    tell(IsvEntityStatus.RUNNING);
    if (scene) void showGame(streamSdk, scene, game, signal);
  }, IS_RUNNING_AFTER);
}

async function reportMissing(gameId: string): Promise<void> {
  const { hardwareAddress: deviceId } = await askMain(MachineChannel.FACTS);
  const status = IsvEntityStatus.UNDOWNLOAD;
  await liveGameApi
    .addGameInstall({ deviceId, gameId, status, path: "" })
    .catch((error: unknown) => toast.error(textOf(error)));
}

/** The game's way into the live holds while it is told of; a game that the host takes out of the picture ends. */
function keepAlive(
  { token, interval }: { token: string; interval: number },
  game: { isShown(): boolean; signal: AbortSignal; end(): void },
): void {
  let wasShown = false;
  const beat = async () => {
    if (game.signal.aborted || !startedSdk().checkIsStreaming()) return;
    const isShown = game.isShown();
    if (wasShown && !isShown) {
      rendererLogger.info("[Game]its source is gone");
      game.end();
      return;
    }
    wasShown ||= isShown;
    try {
      const next = await liveGameApi.gameTokenHeartbeat({ token });
      token = next.token || token;
      interval = next.heartbeatInterval || interval;
    } catch (error) {
      toast.error(textOf(error));
    }
    wait();
  };
  const wait = () => setTimeout(() => void beat(), interval > 0 ? interval : HEARTBEAT);
  wait();
}
