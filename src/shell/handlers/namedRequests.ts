import { execFile } from "node:child_process";
import { promisify } from "node:util";

import { fieldsOf } from "#common/text.ts";
import { endProcess } from "#platform/system/processes.ts";
import { programIcon } from "#platform/system/programIcon.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";

/** Main's own operations behind the request relay. */
export function answerNamedRequests({ service, windows, log }: HandlerSurroundings): void {
  service.handle("GET_FILE_ICON", (_sender, paths) =>
    Promise.all(
      (Array.isArray(paths) ? paths : []).map((path) =>
        programIcon(String(path)).then(
          (icon) => icon ?? null,
          (error: unknown) => {
            log.error("[ipc main handler] ", "GET_FILE_ICON error: ", error);
            return null;
          },
        ),
      ),
    ),
  );
  service.on("KILL_PROCESSES", (_sender, ids) => {
    for (const id of Array.isArray(ids) ? ids : [])
      if (!endProcess(Number(id)))
        log.error("[ipc main handler] ", `KILL_PROCESSES ${id} error:`, "no such process");
  });
  service.on("OPEN_DEFAULT_APP_SETTING_PANEL", () => {
    promisify(execFile)("gnome-control-center", ["default-apps"]).catch((error: unknown) =>
      windows.around.sendEvent("OPEN_DEFAULT_APP_SETTING_PANEL_ERROR", {
        et: "OTHER",
        error: String(error),
      }),
    );
  });
  service.handle("TOGGLE_IGNORE_MOUSE_EVENT", ({ window }, ignore, options) => {
    const forward = fieldsOf(options)["forward"] === true;
    if (window) windows.dragManager.updateOverlayState(window, ignore === true, { forward });
  });
}
