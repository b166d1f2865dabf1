import { SourceType } from "#common/sources.ts";
import { isSameString } from "#common/text.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";
import type { IconName } from "#renderer/ui/iconName.ts";

/** A kind of source that the host can add. */
export interface SourceEntry {
  type: SourceType;
  name: string;
  icon: IconName;
  /** For the page's analytics. */
  id?: string;
  /** Without this ability of the host's it is not offered. */
  needs?: keyof Abilities;
}

export interface Abilities {
  videoCarousel: boolean;
  mobileCamera: boolean;
  text: boolean;
}

// prettier-ignore
export const LOCAL_ENTRIES: readonly SourceEntry[] = [
  { type: SourceType.CAMERA, name: "摄像头", icon: "source-camera-large", id: "sheXiangTou" },
  { type: SourceType.IMAGE, name: "图片", icon: "source-image-large", id: "tuPian" },
  { type: SourceType.MEDIA, name: "视频", icon: "source-media-large", id: "shiPin" },
  { type: SourceType.SLIDERSHOW, name: "幻灯片", icon: "source-slidershow-large", id: "huanDengPian" },
  { type: SourceType.VLC_VIDEO, name: "视频轮播", icon: "source-carousel-large", id: "shiPinLunBo", needs: "videoCarousel" },
  { type: SourceType.WINDOW_CAPTURE, name: "窗口共享", icon: "source-windowcapture-large", id: "chuangKouGongXiang" },
  { type: SourceType.DESKTOP_CAPTURE, name: "桌面共享", icon: "source-desktopcapture-large", id: "zhuoMianGongXiang" },
  { type: SourceType.GAME_CAPTURE, name: "游戏进程", icon: "source-gamecapture-large", id: "youXiJinCheng" },
  { type: SourceType.DECKLINK, name: "BMD采集卡", icon: "source-decklink-large", id: "bMDCaiJiKa" },
  { type: SourceType.MOBILE_CAMERA, name: "手机摄像头", icon: "source-mobile-camera-large", needs: "mobileCamera" },
];

/** Below the service's materials. */
export const MATERIAL_ENTRIES: readonly SourceEntry[] = [
  { type: SourceType.TIMER, name: "倒计时", icon: "source-timer-large", id: "daoJiShi" },
  { type: SourceType.TEXT, name: "文本", icon: "source-text-large", id: "wenBen", needs: "text" },
];

export const MATERIAL_ICONS: Readonly<Record<string, IconName>> = {
  customizedCard: "source-customizedcard-large",
  intelligentCard: "source-intelligentcard-large",
  anchorCard: "source-anchorcard-large",
  greenScreenCard: "source-greenscreen-large",
  aiGreenBack: "source-greenback-large",
};

/** They have a place of their own in the program. */
const ELSEWHERE = ["orderMods", "textMarqueeCard", "aiAssistant"];

/** What the service offers this host. `hasAiCard`: he has the intelligent card elsewhere. */
export function offeredMaterials(
  entries: readonly (MaterialEntry | undefined)[],
  hasAiCard: boolean,
): MaterialEntry[] {
  const hidden = hasAiCard ? [...ELSEWHERE, "intelligentCard"] : ELSEWHERE;
  return entries.filter(
    (entry): entry is MaterialEntry =>
      isSameString(entry?.isEnabled, true) && !hidden.includes(entry?.detail?.value ?? ""),
  );
}
