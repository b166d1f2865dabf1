import { shell } from "#platform/desktop/page/shell.ts";

/** Local files from a page. The page waits for what these return; a file that fails throws. */
export const files = {
  exists: (path: string) => shell.callSync("desktop:files", "exists", path) as boolean,
  /** The same, and the page goes on: for many. */
  existsLater: (path: string) => shell.call("desktop:files", "exists", path) as Promise<boolean>,
  readText: (path: string) => shell.callSync("desktop:files", "readText", path) as string,
  readBytes: (path: string) =>
    shell.call("desktop:files", "readBytes", path) as Promise<Uint8Array>,
  readBase64: (path: string) => shell.callSync("desktop:files", "readBase64", path) as string,
  writeText: (path: string, text: string) => {
    shell.callSync("desktop:files", "writeText", path, text);
  },
  writeBytes: (path: string, bytes: Uint8Array) =>
    shell.call("desktop:files", "writeBytes", path, bytes) as Promise<void>,
  remove: (path: string) => {
    shell.callSync("desktop:files", "remove", path);
  },
  makeFolder: (path: string) => {
    shell.callSync("desktop:files", "makeFolder", path);
  },
  /** Names of a folder's entries. */
  list: (path: string) => shell.callSync("desktop:files", "list", path) as string[],
  stat: (path: string) =>
    shell.callSync("desktop:files", "stat", path) as {
      size: number;
      isFile: boolean;
      modified: number;
    },
};

/** The local path of a chosen or dropped file; empty for one that a script made. */
export function pathOf(file: File): Promise<string> {
  const key = crypto.randomUUID();
  const waiting = ((globalThis as { workbenchFiles?: Map<string, File> }).workbenchFiles ??=
    new Map());
  waiting.set(key, file);
  return (shell.call("desktop:file-path", key) as Promise<string>).finally(() => {
    waiting.delete(key);
  });
}
