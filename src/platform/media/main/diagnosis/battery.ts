import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";

const SUPPLIES = "/sys/class/power_supply";

/** Whether the machine lives on its battery now; one without a battery does not. */
export async function isOnBattery(): Promise<boolean> {
  const names = await readdir(SUPPLIES).catch(() => []);
  const states = await Promise.all(
    names.map((name) => readFile(join(SUPPLIES, name, "status"), "utf8").catch(() => "")),
  );
  return states.some((state) => state.trim() === "Discharging");
}
