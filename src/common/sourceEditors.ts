import type { Size } from "#common/mainWindow.ts";
import { SourceType } from "#common/sources.ts";

/** How the window that edits a source is headed, and its size where that is its own. */
export interface SourceEditorHead {
  readonly title: string;
  readonly size?: Size;
}

const camera = { title: "摄像头设置" };

/** The kinds of source that have an editor of their own. */
const heads: Partial<Record<SourceType, SourceEditorHead>> = {
  [SourceType.CAMERA]: camera,
  [SourceType.MOBILE_CAMERA]: camera,
  [SourceType.SLIDERSHOW]: { title: "幻灯片设置", size: { width: 600, height: 500 } },
  [SourceType.VLC_VIDEO]: { title: "视频轮播", size: { width: 600, height: 500 } },
  [SourceType.TIMER]: { title: "倒计时设置", size: { width: 600, height: 436 } },
  [SourceType.TEXT]: { title: "文本设置", size: { width: 570, height: 357 } },
};

export const sourceEditorHead = (type: unknown): SourceEditorHead =>
  heads[type as SourceType] ?? { title: "设置" };
