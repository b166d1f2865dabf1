import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import { settingVariable } from "#common/settingVariable.ts";
import { usualPorts } from "#common/usualPorts.ts";
import { type HeldPort, holdPort } from "#platform/system/freePort.ts";

type Ports = typeof usualPorts;
export type LetGo = () => Promise<void>;

/**
 * Where the local service of this data folder answers: at the ports of its last run, which lie in addresses that
 * the host's scenes hold, else at the next that are free. Who listens there already would be taken for the service,
 * and get the host's password: so they are held until the service takes them, which the answer lets it do. What
 * somebody has set stays. To be called before `common/settings.ts` is loaded, which makes all addresses from them.
 */
export async function chooseServicePorts(
  dataFolder: string,
  environment = process.env,
): Promise<LetGo> {
  const folder = join(dataFolder, "localservice");
  const file = join(folder, "ports.json");
  const last = lastPorts(file);
  const chosen = { ...last };
  const held: HeldPort[] = [];
  for (const name of Object.keys(last) as (keyof Ports)[]) {
    const variable = settingVariable(name);
    if (environment[variable]) continue;
    const port = await holdPort(Number(last[name]));
    held.push(port);
    chosen[name] = String(port.port);
    environment[variable] = chosen[name];
  }
  if (JSON.stringify(chosen) !== JSON.stringify(last)) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(file, JSON.stringify(chosen));
  }
  return async () => {
    await Promise.all(held.splice(0).map((port) => port.letGo()));
  };
}

function lastPorts(file: string): Ports {
  try {
    const last = JSON.parse(readFileSync(file, "utf8")) as Partial<Ports>;
    const port = (name: keyof Ports) =>
      /^\d{4,5}$/.test(String(last[name])) ? String(last[name]) : usualPorts[name];
    return { servicePort: port("servicePort"), ingestPort: port("ingestPort") };
  } catch {
    return usualPorts; // the first run, or a file that was cut off
  }
}
