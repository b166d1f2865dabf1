import type { ServerResponse } from "node:http";

import type { Desktop } from "#platform/desktop/main/contract.ts";
import { listWindows } from "#platform/media/outputs/captureWindows.ts";
import type { ScreenWish } from "#platform/media/outputs/engineLink.ts";
import type { Answers } from "#platform/media/outputs/operations.ts";
import { grabScreen } from "#platform/media/outputs/screenGrab.ts";
import { grabWindow } from "#platform/media/outputs/windowGrab.ts";
import { markedName } from "#platform/system/processMark.ts";

/** The machine's screens, and the windows of other programs on them, as parts of the programme. */
export class CapturedScreens {
  readonly #desktop: Desktop;
  readonly #mark: string;

  /** `mark`: of the program's processes. */
  constructor(desktop: Desktop, mark: string) {
    this.#desktop = desktop;
    this.#mark = mark;
  }

  readonly answers: Answers<"windows" | "screens"> = {
    windows: (chosen) => listWindows(this.#desktop.processId, chosen),
    screens: async () => {
      const displays = await this.#desktop.screen.refresh();
      return displays.map(({ id, bounds }) => ({
        id: String(id),
        name: `${bounds.width}x${bounds.height} @ ${bounds.x},${bounds.y}`,
      }));
    },
  };

  /** Until the response is closed. */
  send({ id, isWindow, ...wish }: ScreenWish, response: ServerResponse): void {
    const grab = { ...wish, name: markedName("screen", this.#mark) };
    const { screen, processId } = this.#desktop;
    const { displays, primary } = screen;
    if (isWindow) {
      grabWindow(response, id, processId, grab).catch(() => response.destroy());
      return;
    }
    const display = id === "" ? primary : displays.find((one) => String(one.id) === id);
    if (display) grabScreen(response, display, grab);
    else response.writeHead(404).end(); // pulled out: none of the others, and it is asked for again
  }
}
