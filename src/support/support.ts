import { constants, setPriority } from "node:os";

import type { FirstWords } from "#services/support/protocol.ts";

/**
 * The process that serves the program's downloads, watches over it and gathers its logs. Its first
 * message brings the settings, which its other modules read when they are loaded.
 */
process.once("message", async ({ settings, ...server }: FirstWords) => {
  Object.assign(globalThis, { workbenchSettings: settings });
  const { startSupportProcess } = await import("#support/startSupportProcess.ts");
  startSupportProcess(server);
});
process.once("disconnect", () => process.exit(0));
setPriority(constants.priority.PRIORITY_BELOW_NORMAL); // the live comes first
