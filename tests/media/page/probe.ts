import { shell } from "#platform/desktop/page/shell.ts";
import { serveWindow } from "#platform/desktop/page/windowFrame.ts";
import { askEngine } from "#platform/media/broker/askEngine.ts";
import { openClient } from "#platform/media/client/openClient.ts";

serveWindow();
// the tests speak to the page through these
Object.assign(globalThis, { host: shell, askEngine, client: openClient(shell) });
shell.post("probe-ready");
