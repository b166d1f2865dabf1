import { shell } from "#platform/desktop/page/shell.ts";
import { openClient } from "#platform/media/client/openClient.ts";

/** The page's one client of the streaming engine. Only the bridges and the programme's reader (engine/programme.ts) use it. */
export const client = openClient(shell);
