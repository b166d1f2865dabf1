import { join } from "node:path";
import { fileURLToPath } from "node:url";

import { openStores } from "#common/openStores.ts";
import { settings } from "#common/settings.ts";
import { WindowType } from "#common/windowType.ts";
import { serveGateway } from "#gateway/main/gateway.ts";
import type { Chromium, ChromiumOptions } from "#platform/desktop/main/chromium.ts";
import type { Desktop } from "#platform/desktop/main/contract.ts";
import { startDesktop } from "#platform/desktop/main/desktop.ts";
import { StoreFiles } from "#platform/desktop/main/storeFiles.ts";
import { startPageServer } from "#shell/pageServer/pageServer.ts";
import { SealedValues } from "#shell/sealedValues.ts";
import type { Folders } from "#shell/start/folders.ts";
import type { InstanceLock } from "#shell/start/instanceLock.ts";

export interface ProgramStart {
  startTime: number;
  folders: Folders;
  lock: InstanceLock;
  chromium: Chromium;
  /** With what Chromium is started again when it dies. */
  chromiumOptions: ChromiumOptions;
}

const PAGES = fileURLToPath(new URL("../renderer", import.meta.url));
const FIRST_PORT = 18890;

export async function startProgram(start: ProgramStart): Promise<void> {
  const { folders, chromium, chromiumOptions } = start;
  const onProblem = console.error;
  const sealed = new SealedValues(join(folders.data, "store.key"));
  const storeFiles = new StoreFiles({
    folder: folders.userData,
    sealed: { config: ["login-cookie"] },
    seal: sealed.seal,
    unseal: sealed.unseal,
    onProblem,
  });
  const stores = openStores(storeFiles.open);

  let desktop: Desktop | undefined;
  const pageServer = await startPageServer({
    folder: PAGES,
    port: FIRST_PORT,
    headers: () => desktop?.pageHeaders ?? {},
    isOwnRequest: (headers) => desktop?.isOwnRequest(headers) ?? false,
    firstScript: () =>
      `globalThis.workbenchSettings = ${JSON.stringify(settings)};${desktop?.firstScript()}`,
    isWindowType: (name) => (Object.values(WindowType) as string[]).includes(name),
    log: console.log,
  });
  desktop = await startDesktop({
    chromium,
    chromiumOptions,
    origin: pageServer.origin,
    folder: folders.desktop,
    stores: storeFiles,
    onProblem,
  });
  serveGateway(desktop, stores.localStore, onProblem);
  const window = desktop.createWindow({ width: 1200, height: 800 });
  window.load(`${pageServer.origin}/streaming.html`);

  const quit = async (): Promise<void> => {
    await desktop.close();
    process.exit();
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.once(signal, quit);
}
