import { files } from "#platform/desktop/page/files.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { FileCheckResult } from "#renderer/base/tables/sceneSync.ts";

/** Whether a local file is there and neither too small nor too large, in kilobytes; 0 sets no bound. */
export function checkFileSize(
  path: string,
  { minSize = 0, maxSize = 0 }: { minSize?: number; maxSize?: number } = {},
): { result: FileCheckResult; fileSize?: number } {
  if (!isFile(path)) {
    rendererLogger.info(`路径 ${path} 不是一个有效的文件`);
    return { result: FileCheckResult.NO_FILE };
  }
  try {
    const { size: fileSize } = files.stat(path);
    const kilobytes = fileSize / 1024;
    if (minSize > 0 && kilobytes < minSize)
      return { result: FileCheckResult.OVER_SIZE_MIN, fileSize };
    if (maxSize > 0 && kilobytes > maxSize)
      return { result: FileCheckResult.OVER_SIZE_MAX, fileSize };
    return { result: FileCheckResult.SUCCESS, fileSize };
  } catch (error) {
    rendererLogger.error(`无法读取文件 ${path}:`, error);
    return { result: FileCheckResult.ERROR };
  }
}

/** A path that cannot be looked at is none. */
export function isFile(path: string): boolean {
  try {
    return files.exists(path) && files.stat(path).isFile;
  } catch (error) {
    rendererLogger.info(`无法访问路径 ${path}: ${String(error)}`);
    return false;
  }
}
