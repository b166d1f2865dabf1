import { spawn } from "node:child_process";
import { once } from "node:events";

/** Every desktop has its own. */
const programs = [
  "gnome-system-monitor",
  "plasma-systemmonitor",
  "ksysguard",
  "xfce4-taskmanager",
  "mate-system-monitor",
  "lxtask",
];

/** Opens the system's list of running programs; fails when there is none. It outlives this program. */
export async function openTaskManager(): Promise<void> {
  for (const program of programs) {
    const child = spawn(program, { detached: true, stdio: "ignore" });
    const isThere = await once(child, "spawn").then(
      () => true,
      () => false,
    );
    if (!isThere) continue;
    child.unref();
    return;
  }
  throw new Error(`none of ${programs.join(", ")} is installed`);
}
