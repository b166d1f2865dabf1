import { files, pathOf } from "#platform/desktop/page/files.ts";
import { GUEST_SANDBOX, openGuest } from "#platform/desktop/page/guest.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { guardClosing, serveWindow } from "#platform/desktop/page/windowFrame.ts";

serveWindow();
// the tests speak to the page through these
Object.assign(globalThis, { host: shell, files, pathOf, openGuest, GUEST_SANDBOX, guardClosing });
shell.post("probe-ready");
