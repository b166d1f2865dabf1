import { LinkMicTrackMode } from "#common/linkmic.ts";
import { isSameString } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const SILENT: ReadonlySet<number> = new Set([
  LinkMicTrackMode.VIDEO_ONLY,
  LinkMicTrackMode.NO_VOICE_VIDEO,
]);

/** Takes over who has been muted before this host came. */
export async function syncLinkmicPeerTracksStatus(): Promise<void> {
  const { linkmic } = rootStore();
  const { channelId } = linkmic;
  if (!channelId) return;
  try {
    const { anchors = [] } = await linkmicApi.queryMultiAnchors({ channelId });
    if (linkmic.channelId !== channelId) return;
    for (const { anchorId, data } of anchors) {
      const mask = Number(data?.tracksMask ?? 0) as LinkMicTrackMode;
      startedEngine().LinkMicUpdateUserTracksMask(anchorId, mask);
      const isUnheard = isSameString(linkmic.mutedPeersMap[anchorId], true);
      linkmic.updateMuteById(anchorId, isUnheard || SILENT.has(mask));
    }
  } catch (error) {
    rendererLogger.info("[linkmic]queryMultiAnchors fail", error);
  }
}
