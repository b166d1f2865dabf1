import { files } from "#platform/desktop/page/files.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";

const MEGABYTE = 1024 * 1024;

/** Whether the service lets the host show a local film of that size; he hears of one that is too large. */
export function isFilmSmallEnough(path: string): boolean {
  const limit = featureSwitchStore.get("localMediaMaxSize");
  if (!(limit > 0) || !files.exists(path)) return true;
  const { size } = files.stat(path);
  if (size <= limit * MEGABYTE) return true;
  rendererLogger.info("[media]too large", path, size);
  toast.error(`视频文件大小不能超过 ${limit} MB 上限`);
  return false;
}
