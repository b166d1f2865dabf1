import { DialogResult } from "#common/dialogResult.ts";
import { files } from "#platform/desktop/page/files.ts";
import { LARGEST_FILM } from "#platform/media/programme/films.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { tellOfSmallerFilm } from "#streaming/direction/newSources/smallerFilm.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const MEGABYTE = 1024 * 1024;

/**
 * Nothing for a local film that the service lets the host show. Of one that is too large he hears, and where
 * a smaller one can be made he is asked: its path, empty when there will be none.
 */
export function smallerIfTooLarge(path: string): Promise<string> | undefined {
  const limit = featureSwitchStore.get("localMediaMaxSize");
  if (!(limit > 0) || !files.exists(path)) return undefined;
  const { size } = files.stat(path);
  if (size <= limit * MEGABYTE) return undefined;
  rendererLogger.info("[media]too large", path, size);
  return offerSmaller(path, limit);
}

async function offerSmaller(path: string, limit: number): Promise<string> {
  const { bridge } = startedEngine();
  const film = await bridge.ReadFilm(path)?.catch(() => null);
  if (!film || film.isTransparent || film.bitrate <= LARGEST_FILM.bitrate) {
    toast.error(`视频文件大小不能超过 ${limit} MB 上限`);
    return "";
  }
  const answer = await confirm({
    title: `当前视频超出上限 ${limit} MB。检测到视频码率过大，是否一键压缩？`,
    showCancel: true,
  });
  if (answer !== DialogResult.confirm) return "";
  const making = bridge.MakeSmallerFilm(path)?.catch(() => "");
  return (await tellOfSmallerFilm(path, Promise.resolve(making))) ?? "";
}
