import { IpcChannel } from "#common/ipcChannel.ts";
import { IsvEntityStatus, IsvSource } from "#common/live.ts";
import { GameChannel, type GameStart, MachineChannel } from "#common/mainChannels.ts";
import { fieldsOf, textOf } from "#common/text.ts";
import { liveGameApi } from "#gateway/client/api/liveGameApi.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { followGame } from "#streaming/live/games/runningGames.ts";
import { type Asker, answersTo } from "#streaming/state/answers.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { hostedPage, type IsvWish } from "#windows/hostedPage.ts";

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
  const streamSdk = startedEngine();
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

  followGame({
    game,
    entityId,
    asker: page.id,
    scene: streamSdk.currentScene?.uuid ?? "",
    token: textOf(extra["token"]),
    interval: Number(extra["heartbeatInterval"]) || 0,
    wasShown: false,
  });
}

async function reportMissing(gameId: string): Promise<void> {
  const { hardwareAddress: deviceId } = await askMain(MachineChannel.FACTS);
  const status = IsvEntityStatus.UNDOWNLOAD;
  await liveGameApi
    .addGameInstall({ deviceId, gameId, status, path: "" })
    .catch((error: unknown) => toast.error(textOf(error)));
}
