import { spawn } from "node:child_process";
import { createInterface } from "node:readline";

/** What happens to the machine under a program that runs. */
export type PowerEvent = "suspend" | "resume" | "lock-screen" | "unlock-screen";

/** The login service tells everybody who listens; a machine without one tells nothing. */
export function watchPowerEvents(name: string, tell: (event: PowerEvent) => void): void {
  const words = ["monitor", "--system", "--dest", "org.freedesktop.login1"];
  const monitor = spawn("gdbus", words, { argv0: name, stdio: ["ignore", "pipe", "ignore"] });
  monitor.once("error", () => {}); // not installed
  createInterface(monitor.stdout).on("line", (line) => {
    const event = powerEventOf(line);
    if (event) tell(event);
  });
  monitor.unref();
  process.once("exit", () => monitor.kill());
}

/** From a line such as `/org/freedesktop/login1: org.freedesktop.login1.Manager.PrepareForSleep (true,)`. */
export function powerEventOf(line: string): PowerEvent | undefined {
  const [, sleeps] = /\.PrepareForSleep \((true|false)/.exec(line) ?? [];
  if (sleeps) return sleeps === "true" ? "suspend" : "resume";
  const [, locks] = /'LockedHint': <(true|false)>/.exec(line) ?? [];
  if (locks) return locks === "true" ? "lock-screen" : "unlock-screen";
  return undefined;
}
