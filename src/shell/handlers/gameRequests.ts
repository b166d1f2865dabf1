import { GameChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { Games } from "#services/games.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";
import { tellPage } from "#shell/messages/tellPage.ts";

/** Starts and ends games for the workbench, and for nobody else. */
export function gameAnswers({ windows, stores, log }: HandlerSurroundings) {
  const games = new Games(() => stores.downloaderStore.get(StoreKey.GAME_FOLDERS) ?? [], log);
  return {
    [GameChannel.START]: (wish, { window }) =>
      windows.typeOf(window) === WindowType.STREAMING
        ? games.start(wish, (id) => tellPage(window, GameChannel.ENDED, id))
        : undefined,
    [GameChannel.PROGRAMS]: ([id]) => games.programs(id),
    [GameChannel.END]: ([id]) => games.end(id),
  } satisfies MainAnswers;
}
