import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** The service looks after the sound of a live: it asks how the host has set his. */
export function reportAudioSettings(): void {
  const settings = startedEngine().GetAllAudioSettings();
  const videoParam = JSON.stringify(safeJsonParse(settings) ?? {});
  rendererLogger.info("[get_audio_settings]", videoParam);
  liveRoomApi
    .reportAudioSettings({ videoParam })
    .catch((error: unknown) => rendererLogger.info("[get_audio_settings]fail", error));
}
