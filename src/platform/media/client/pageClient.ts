import { shell } from "#platform/desktop/page/shell.ts";
import { openClient } from "#platform/media/client/openClient.ts";

/** The page's one client of the engine. Above this folder only the workbench's bridges and its reader of the programme use it. */
export const client = openClient(shell);
