import { execFile } from "node:child_process";
import { homedir } from "node:os";
import { dirname } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import type { Session } from "#platform/desktop/main/chromium.ts";
import { dialogEnvironment } from "#platform/desktop/main/systemDialog.ts";
import type { WindowSystem } from "#platform/desktop/main/windowSystem.ts";

/** The host chooses files and folders in a window of the system's: the browser's own takes no double click. */

const CLOSED = 1;
const PATTERNS: Readonly<Record<string, readonly string[]>> = {
  "image/*": ["png", "jpg", "jpeg", "gif", "webp", "bmp", "svg"],
  "video/*": ["mp4", "mov", "mkv", "webm", "avi", "flv", "m4v"],
  "audio/*": ["mp3", "wav", "m4a", "aac", "flac", "ogg"],
};

export interface Choice {
  title?: string;
  folder?: boolean;
  multiple?: boolean;
  /** As a file field has it: ".png,.jpg" or "audio/*". */
  accept?: string;
  /** The window system's number of the window over which it stands. */
  over?: number | undefined;
}

/** Where the host has found his files last. */
let lastFolder = homedir();

/** The paths; none when he closes the window. It goes with `signal`. */
export async function choosePaths(
  choice: Choice,
  signal: AbortSignal,
  system: WindowSystem | undefined,
): Promise<string[]> {
  const { title = "", folder, multiple, accept = "", over } = choice;
  const chooser = process.env["WORKBENCH_FOLDER_CHOOSER"] ?? "zenity";
  const args = ["--file-selection", `--title=${title}`];
  if (folder) args.push("--directory");
  if (multiple) args.push("--multiple", "--separator=\n");
  args.push(`--filename=${lastFolder.replace(/\/?$/, "/")}`);
  const patterns = patternsOf(accept);
  if (patterns) args.push(`--file-filter=可选文件 | ${patterns}`);
  try {
    const env = dialogEnvironment();
    const answer = promisify(execFile)(chooser, args, { signal, env });
    const { pid } = answer.child;
    if (system && pid !== undefined && over !== undefined)
      void keepInFront(system, pid, over, answer);
    const { stdout } = await answer;
    const paths = stdout.split("\n").filter((path) => path !== "");
    if (paths[0] !== undefined && !folder) lastFolder = dirname(paths[0]);
    return paths;
  } catch (error) {
    if ((error as { code?: unknown }).code === CLOSED || signal.aborted) return [];
    throw error;
  }
}

/** Else it vanishes behind the window that waits for it, with the host's next click there. */
async function keepInFront(
  system: WindowSystem,
  chooser: number,
  over: number,
  answer: Promise<unknown>,
): Promise<void> {
  const closed = new AbortController();
  const end = () => closed.abort();
  answer.then(end, end);
  while (!closed.signal.aborted && !(await system.standOver(chooser, over))) await sleep(50);
}

/** In both cases, as cameras and other systems write them; nothing where every file will do. */
function patternsOf(accept: string): string {
  const kinds = accept.split(",").flatMap((part) => {
    const kind = part.trim().toLowerCase();
    return kind.startsWith(".") ? [kind.slice(1)] : (PATTERNS[kind] ?? [""]);
  });
  if (kinds.includes("")) return "";
  return kinds.flatMap((kind) => [`*.${kind}`, `*.${kind.toUpperCase()}`]).join(" ");
}

/** Answers the page's file fields. */
export async function serveFileFields(
  session: Session,
  choose: (choice: Choice) => Promise<readonly string[]>,
): Promise<void> {
  let isOpen = false;
  session.on("Page.fileChooserOpened", async ({ mode, backendNodeId }) => {
    if (backendNodeId === undefined || isOpen) return;
    isOpen = true;
    try {
      const { node } = await session.send("DOM.describeNode", { backendNodeId });
      const { attributes = [] } = node;
      const accept = attributes[attributes.indexOf("accept") + 1] ?? "";
      const files = await choose({
        title: "选择文件",
        multiple: mode === "selectMultiple",
        accept: attributes.includes("accept") ? accept : "",
      });
      if (files.length > 0)
        await session.send("DOM.setFileInputFiles", { files: [...files], backendNodeId });
    } catch {
      // the page has gone meanwhile
    } finally {
      isOpen = false;
    }
  });
  await session.send("Page.setInterceptFileChooserDialog", { enabled: true });
}
