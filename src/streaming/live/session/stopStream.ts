import type { StopStreamReason } from "#common/stream.ts";
import { files } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { endTimepointInfoPoll } from "#streaming/direction/goods/timepoint.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** The sound of a video, kept beside the stores for one live: source name, "_", perhaps a tag. */
const SEPARATED_SOUND = /_[^/]*\.aac$/;

/** The host leaves the air, whatever his push is doing; the live stays as it is. */
export function tryStopStream(reason: StopStreamReason): void {
  rendererLogger.info("[footer]tryStopStream start");
  onAir.happened({ what: "left", reason });
}

/** Carries out every end of a stream, by whomever it comes. */
export function stopStream(reason: StopStreamReason): void {
  const streamSdk = startedEngine();
  streamSdk.setLycAntiPiracyServiceEnable({ enable: false });
  streamSdk.setLycInitAntiHangUpEnable({ enable: false });
  removeSeparatedSounds();
  const isStreaming = streamSdk.checkIsStreaming();
  rendererLogger.info("[footer]tryStopStream checkIsStreaming result ", isStreaming);
  endTimepointInfoPoll();
  rootStore().streaming.stopStream(reason);
  if (isStreaming) rendererLogger.info("[footer]tryStopStream succ");
}

function removeSeparatedSounds(): void {
  const folder = appInfo.userDataFolder;
  try {
    for (const name of files.list(folder))
      if (SEPARATED_SOUND.test(name)) files.remove(`${folder}/${name}`);
  } catch (error) {
    rendererLogger.info("[footer]separated sounds stay", error);
  }
}
