import { spawn } from "node:child_process";
import { once } from "node:events";

import type { SystemSetting } from "#common/systemSetting.ts";

/** Every desktop has its own; the first that is installed is taken. */
const programs: Record<Exclude<SystemSetting, "files">, readonly (readonly string[])[]> = {
  power: [
    ["gnome-control-center", "power"],
    ["systemsettings", "kcm_powerdevilprofilesconfig"],
    ["xfce4-power-manager-settings"],
    ["mate-power-preferences"],
  ],
  proxy: [
    ["gnome-control-center", "network"],
    ["systemsettings", "kcm_proxy"],
    ["mate-network-properties"],
  ],
};

/** Opens the system's own window for it, or a folder. Says whether there is one. */
export async function openSystemSetting(setting: SystemSetting, folder: string): Promise<boolean> {
  const commands = setting === "files" ? [["xdg-open", folder]] : programs[setting];
  for (const [program = "", ...args] of commands) {
    const child = spawn(program, args, { detached: true, stdio: "ignore" });
    const isThere = await once(child, "spawn").then(
      () => true,
      () => false,
    );
    if (!isThere) continue;
    child.unref();
    return true;
  }
  return false;
}
