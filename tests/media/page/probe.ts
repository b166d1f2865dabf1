import { host } from "#platform/desktop/page/host.ts";
import { serveWindow } from "#platform/desktop/page/windowFrame.ts";
import { askEngine } from "#platform/media/broker/askEngine.ts";
import { openClient } from "#platform/media/client/openClient.ts";

serveWindow();
// the tests speak to the page through these
Object.assign(globalThis, { host, askEngine, client: openClient(host) });
host.post("probe-ready");
