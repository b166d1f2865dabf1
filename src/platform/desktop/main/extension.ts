import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * Chromium lets only an extension open windows without tabs and address bar, and only an extension
 * can hold a page that has no window at all. This is ours: two empty pages and nothing of its own.
 */
export const CONTROLLER = "controller.html";
export const BACKGROUND = "background.html";

const FILES = {
  "manifest.json": JSON.stringify({
    manifest_version: 3,
    name: "workbench",
    version: "1",
    background: { service_worker: "worker.js" },
    permissions: ["tabs", "offscreen", "system.display"],
    host_permissions: ["http://localhost/*"],
  }),
  "worker.js": "chrome.windows.onBoundsChanged.addListener(() => {});",
  [CONTROLLER]: "<!doctype html><title>controller</title>",
  [BACKGROUND]:
    '<!doctype html><title>background</title><iframe allow="camera *; microphone *; display-capture *; autoplay *"></iframe>',
};

/** Returns the extension's folder. What is there already need not be written: a full disk would not take it. */
export function writeExtension(folder: string): string {
  mkdirSync(folder, { recursive: true });
  for (const [name, text] of Object.entries(FILES)) {
    const path = join(folder, name);
    if (!existsSync(path) || readFileSync(path, "utf8") !== text) writeFileSync(path, text);
  }
  return folder;
}
