import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { handOver } from "#platform/media/main/handOver.ts";
import type { Session } from "#platform/media/main/session.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";

/** A clip takes ten seconds. */
const PATIENCE = 30_000;

/** Records what a camera gives; its callback tells the file, which the caller deletes. */
export async function recordCamera(session: Session, source: Uuid): Promise<void> {
  const tell = (info: { success: boolean; video_path: string }) =>
    session.tell({ type: NativeCallbackType.VIDEO_RECORD, owner: source, info });
  try {
    const clip = await session.request({ ask: "clip", source }, PATIENCE);
    tell({ success: true, video_path: await handOver(clip as Uint8Array, "mp4") });
  } catch (error) {
    tell({ success: false, video_path: "" });
    throw error;
  }
}
