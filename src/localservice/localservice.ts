import { randomInt } from "node:crypto";
import { homedir } from "node:os";
import { join } from "node:path";

import { ServiceWord } from "#common/serviceWord.ts";
import { settingVariable } from "#common/settingVariable.ts";

/**
 * The remote side for machines without one: `LOCALSERVICE_DATA` names the folder of its state,
 * `LOCALSERVICE_PORT` its port. Ends with the program that started it.
 */
const folder = process.env["LOCALSERVICE_DATA"] ?? join(homedir(), ".local/share/localservice");
const port = process.env["LOCALSERVICE_PORT"];
if (port) process.env[settingVariable("servicePort")] = port;
// only now: all addresses are made from the port when this is loaded
const { createService } = await import("#localservice/service.ts");

const service = createService(folder);
const end = () => {
  void service.close().finally(() => process.exit(0));
};
for (const signal of ["SIGINT", "SIGTERM", "disconnect"] as const) process.once(signal, end);
if (process.send && !process.connected) end(); // the program has died while this was loaded
if (process.send) await mayListen();
try {
  await service.listen();
  process.send?.(ServiceWord.LISTENING);
} catch (error) {
  console.error(`The local service does not start: ${(error as Error).message}`);
  process.exit(1);
}

// Only a digest is kept, so each start makes a new password. Who is signed in stays so.
const password = Array.from(
  { length: 8 },
  () => "abcdefghjkmnpqrstuvwxyz23456789"[randomInt(31)],
).join("");
const account = service.accounts.put({ name: "ahe", nick: "阿禾的青瓷铺", password });
console.log(`Control page of the local service: ${service.control}`);
console.log(`Sign in as ${account.name} with ${password}`);

/** The program holds the ports until now: nobody else can take them. */
function mayListen(): Promise<void> {
  return new Promise((resolve) => {
    process.on("message", (word) => word === ServiceWord.LISTEN && resolve());
    process.send?.(ServiceWord.MAY_LISTEN);
  });
}

// a sign of life for the program that started it
process.on("message", (word) => process.send?.(word));
