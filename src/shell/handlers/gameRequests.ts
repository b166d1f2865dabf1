import { GameChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { Games } from "#services/games.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";

/** Starts and ends games for the workbench, and for nobody else. */
export function answerGameRequests({ desktop, windows, stores, log }: HandlerSurroundings): void {
  const { messages } = desktop;
  const games = new Games(
    () => stores.downloaderStore.get<string[]>(StoreKey.GAME_FOLDERS) ?? [],
    log,
  );
  messages.handle(GameChannel.START, ({ window }, wish) => {
    if (windows.typeOf(window) !== WindowType.STREAMING) return undefined;
    const { filePath, appName, command } = fieldsOf(wish);
    return games.start(
      { filePath: textOf(filePath), appName: textOf(appName), command: textOf(command) },
      (id) => {
        if (window && !window.isDestroyed) window.send(GameChannel.ENDED, id);
      },
    );
  });
  messages.handle(GameChannel.PROGRAMS, (_sender, id) => games.programs(Number(id)));
  messages.on(GameChannel.END, (_sender, id) => games.end(Number(id)));
}
