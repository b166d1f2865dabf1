/*
 * Writes one start's surroundings to the log: arguments, folders, runtime versions, then graphics,
 * memory and processor. The arguments pass through `withoutLinkValues` first.
 */
import { totalmem } from "node:os";

import type { Logger } from "#common/logger.ts";
import { graphicsAdapters, processorName } from "#platform/system/machine.ts";
import { withoutLinkValues } from "#shell/deepLinks/schemeUrl.ts";
import type { Folders } from "#shell/start/folders.ts";

/** Once the start is over: on what machine, and with what, the program runs. */
export async function logMachine(log: Logger, folders: Folders, version: string): Promise<void> {
  const { data, downloads, userData, crashLogs } = folders;
  log.info(
    "[App]process.argv:",
    withoutLinkValues(process.argv),
    version,
    process.execPath,
    data,
    downloads,
    userData,
    crashLogs,
    process.versions.node,
    process.versions.v8,
  );
  const adapters = await graphicsAdapters();
  // With no adapter found the line is left out; several are joined by "+" into one entry.
  if (adapters.length > 0) log.info(`Hard_gpu_${adapters.join("+")}`);
  // Bytes become GiB, rounded up: 15.5 GiB is logged as 16.
  log.info(`Hard_memory_${Math.ceil(totalmem() / 2 ** 30)}`);
  log.info(`Hard_cpu_${processorName()}`);
  log.info(`process.execPath: ${process.execPath}`);
}
