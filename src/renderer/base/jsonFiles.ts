import { files } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** Small files through which the program leaves word for other processes and for its next run. */

const roaming = `${appInfo.home}/AppData/Roaming`;
/** "crashinfo.json" and "hardwareinfo.json" lie here. */
export const LOG_DIR = `${roaming}/${appInfo.name}/logs`;
/** "version.json" lies here. */
export const NATIVE_SDK_DATA_DIR = `${roaming}/ovlive/data`;

/** The file's content; nothing when there is no such file or it holds no JSON. */
export function readInfoFromLocalPath(path: string): unknown {
  try {
    return files.exists(path) ? JSON.parse(files.readText(path)) : undefined;
  } catch (error) {
    rendererLogger.error("readInfoFromLocalPath fail", error);
    return undefined;
  }
}

/** Writes without keeping the page waiting. */
export function writeInfoToLocalPath(path: string, text: string): void {
  files
    .writeBytes(path, new TextEncoder().encode(text))
    .catch((error) => rendererLogger.error("writeInfoToLocalPath fail", error));
}

/** Lays the fields over what the file holds. */
export function writeLocalCacheInfo(path: string, fields: Readonly<Record<string, unknown>>): void {
  try {
    const known = readInfoFromLocalPath(path);
    files.writeText(path, JSON.stringify({ ...(known as object | undefined), ...fields }));
  } catch (error) {
    rendererLogger.error("writeLocalCacheInfo fail", error);
  }
}
