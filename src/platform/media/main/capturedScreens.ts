import type { ServerResponse } from "node:http";

import { isOnWayland } from "#platform/desktop/main/chromium.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import { listWindows } from "#platform/media/main/captureWindows.ts";
import type { ScreenWish } from "#platform/media/main/engineLink.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import { DesktopChoices } from "#platform/media/main/portal/desktopChoices.ts";
import { grabScreen } from "#platform/media/main/screenGrab.ts";
import { grabWindow } from "#platform/media/main/windowGrab.ts";
import { isDesktopChoice } from "#platform/media/programme/desktopChoice.ts";
import { CaptureStatus } from "#platform/media/protocol.ts";
import { markedName } from "#platform/system/processMark.ts";

/**
 * The machine's screens, and the windows of other programs on them, as parts of the programme. On a Wayland desktop
 * only the windows of X11's programs are there to be taken: for all else the host is asked.
 */
export class CapturedScreens {
  readonly #desktop: Desktop;
  readonly #mark: string;
  readonly #choices: DesktopChoices | undefined;

  /** `mark`: of the program's processes. `choices`: the file that keeps what the host has chosen. */
  constructor(desktop: Desktop, mark: string, choices: string, log: (text: string) => void) {
    this.#desktop = desktop;
    this.#mark = mark;
    if (isOnWayland()) this.#choices = new DesktopChoices(choices, log);
  }

  readonly answers: Answers<"windows" | "screens" | "desktopChoice"> = {
    desktopChoice: (kind) => this.#choices?.next(kind) ?? "",
    windows: async (chosen) => [
      ...(await listWindows(this.#desktop.processId, chosen)),
      ...(this.#choices?.list("window", chosen) ?? []),
    ],
    screens: async (chosen) => {
      if (this.#choices) return this.#choices.list("screen", chosen);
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
    if (this.#choices && (isDesktopChoice(id) || !isWindow)) {
      void this.#choices.send(id, isWindow ? "window" : "screen", grab, response);
      return;
    }
    if (isWindow) {
      grabWindow(response, id, processId, grab).catch(() => response.destroy());
      return;
    }
    const display = id === "" ? primary : displays.find((one) => String(one.id) === id);
    if (display) grabScreen(response, display, grab);
    else response.writeHead(CaptureStatus.GONE).end(); // pulled out: none of the others, and it is asked for again
  }
}
