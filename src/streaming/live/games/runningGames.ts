import { when } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { IsvEntityStatus } from "#common/live.ts";
import { GameChannel } from "#common/mainChannels.ts";
import type { RunningGame } from "#common/storedValues.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveGameApi } from "#gateway/client/api/liveGameApi.ts";
import { askMain, hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { GAME_SOURCE, showGame } from "#streaming/live/games/gameSource.ts";
import { askerOf } from "#streaming/state/answers.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { hostedPage } from "#windows/hostedPage.ts";

/*
 * A game belongs to the live and not to this page: what is known of it is stored, and a page that comes after a
 * lost one goes on with it.
 */

const IS_RUNNING_AFTER = 2500;
const HEARTBEAT = 30_000;

const kept = () => localStore.get(StoreKey.RUNNING_GAMES) ?? [];

function keep({ game }: RunningGame, now: readonly RunningGame[]): void {
  const others = kept().filter((each) => each.game !== game);
  localStore.set(StoreKey.RUNNING_GAMES, [...others, ...now]);
}

/** Returns what ends it. */
export const takeGamesBack = ({ streaming }: RootStore): (() => void) =>
  when(
    () => streaming.streamSdk?.currentScene !== undefined,
    () => kept().forEach(followGame),
  );

/** Until it ends: its window is in the picture, its way into the live open, and its page knows how it stands. */
export function followGame(running: RunningGame): void {
  const { game, entityId, asker } = running;
  const run = new AbortController();
  const { signal } = run;
  const tell = (status: IsvEntityStatus) =>
    askerOf(hostedPage, { fromId: asker }).tell(IpcChannel.UPDATE_ISV_ENTITY_STATUS, {
      entityId,
      status,
    });
  const ended = () => {
    if (signal.aborted) return;
    run.abort();
    endListening();
    keep(running, []);
    localStore.set(StoreKey.CURRENT_GAME_ID, "");
    tell(IsvEntityStatus.DOWNLOADED);
  };
  const endListening = hearMain(GameChannel.ENDED, (id) => {
    if (id === game) ended();
  });
  // it may have ended while there was no page
  void askMain(GameChannel.PROGRAMS, game).then((programs) => programs.length === 0 && ended());
  keepAlive(running, signal);

  setTimeout(() => {
    if (signal.aborted) return;
    localStore.set(StoreKey.CURRENT_GAME_ID, textOf(entityId));
    tell(IsvEntityStatus.RUNNING);
    if (!running.wasShown && !isShown()) void showGame(running, signal);
  }, IS_RUNNING_AFTER);
}

const isShown = () =>
  rootStore().streaming.streamSdk?.scenes.some((scene) => scene.findSourceByName(GAME_SOURCE)) ===
  true;

/** The game's way into the live holds while it is told of; a game that the host takes out of the picture ends. */
function keepAlive(running: RunningGame, signal: AbortSignal): void {
  let now = running;
  const change = (by: Partial<RunningGame>) => {
    now = { ...now, ...by };
    keep(now, [now]);
  };
  const beat = async () => {
    const { streamSdk } = rootStore().streaming;
    if (signal.aborted || streamSdk?.checkIsStreaming() === false) return;
    if (now.wasShown && streamSdk && !isShown()) {
      rendererLogger.info("[Game]its source is gone");
      tellMain(GameChannel.END, now.game);
      return;
    }
    if (!now.wasShown && isShown()) change({ wasShown: true });
    try {
      const next = await liveGameApi.gameTokenHeartbeat({ token: now.token });
      const { token = now.token, heartbeatInterval: interval = now.interval } = next;
      if (!signal.aborted && (token !== now.token || interval !== now.interval))
        change({ token: token || now.token, interval: interval || now.interval });
    } catch (error) {
      toast.error(textOf(error));
    }
    wait();
  };
  const wait = () => setTimeout(() => void beat(), now.interval > 0 ? now.interval : HEARTBEAT);
  change({});
  wait();
}
