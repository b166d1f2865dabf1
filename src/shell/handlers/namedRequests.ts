import { execFile } from "node:child_process";
import { promisify } from "node:util";

import { endProcess } from "#platform/system/processes.ts";
import { programIcon } from "#platform/system/programIcon.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { AnswersTo } from "#shell/messages/answerPages.ts";
import type { relayedContract } from "#windows/mainContract.ts";

/** Main's own operations behind the request relay. */
export const namedAnswers = ({
  windows,
  log,
}: HandlerSurroundings): AnswersTo<typeof relayedContract> => ({
  GET_FILE_ICON: ([paths]) =>
    Promise.all(
      paths.map((path) =>
        programIcon(path).then(
          (icon) => icon ?? null,
          (error: unknown) => {
            log.error("[ipc main handler] ", "GET_FILE_ICON error: ", error);
            return null;
          },
        ),
      ),
    ),
  KILL_PROCESSES([ids]) {
    for (const id of ids)
      if (!endProcess(Number(id)))
        log.error("[ipc main handler] ", `KILL_PROCESSES ${id} error:`, "no such process");
  },
  OPEN_DEFAULT_APP_SETTING_PANEL() {
    promisify(execFile)("gnome-control-center", ["default-apps"]).catch((error: unknown) =>
      windows.around.sendEvent("OPEN_DEFAULT_APP_SETTING_PANEL_ERROR", {
        et: "OTHER",
        error: String(error),
      }),
    );
  },
  TOGGLE_IGNORE_MOUSE_EVENT([ignore, { forward = false } = {}], { window }) {
    if (window) windows.dragManager.updateOverlayState(window, ignore, { forward });
  },
});
