import { totalmem } from "node:os";

import { LinkMicType } from "#common/linkmic.ts";
import {
  DEFAULT_TOOL_SIZE,
  getMainWindowSize,
  type Size,
  WINDOW_BORDER_MARGIN,
} from "#common/mainWindow.ts";
import { sourceEditorHead } from "#common/sourceKinds.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingOf } from "#common/stores.ts";
import { type ProjectionKind, PROJECTION_TITLES, WindowType } from "#common/windowType.ts";
import type { Rectangle } from "#platform/desktop/main/contract.ts";
import { processorName } from "#platform/system/machine.ts";
import type { WindowSelector } from "#shell/windows/windowKey.ts";
import type { WorkbenchPlaces } from "#windows/mainContract.ts";

/** What a window is opened with. It comes from pages, hosted ones too: nothing in it is sure. */
export type PageData = Readonly<Record<string, unknown>>;

/** What stands on the desk when a window is opened. */
export interface Desk {
  /** The work area of the primary display. */
  screen: Rectangle;
  workbench: Rectangle | undefined;
  /** What others should leave free in it, as far as it has told. */
  places: WorkbenchPlaces;
  /** The work area of the display nearest to a point, of the primary one without a point. */
  workAreaAt(point?: { x: number; y: number }): Rectangle;
  /** The host has asked for windows that can be made small. */
  smallWindows: boolean;
}

export type Bounds = Size & { x?: number; y?: number };

export interface WindowParent {
  type: WindowType;
  selector?: WindowSelector;
}

/** One type of window. Sizes are without the margin that every window gets. */
export interface WindowRow {
  /** The folder of `src/pages` that holds its page; its address names the type instead. */
  page: string;
  title?: string | ((data: PageData) => string);
  /** What its page writes at its head, where that is not its title. */
  headline?: (data: PageData) => string;
  size: Size | ((data: PageData, desk: Desk) => Bounds);
  /** The size when absent. */
  minimum?: Size | ((data: PageData, desk: Desk) => Size);
  /** May become smaller than its minimum when the host wishes small windows. */
  shrinks?: true;
  /** The exact size of its page, laid over the workbench's middle. */
  pageSize?: Size;
  /** Opens beside the picture that it changes. */
  besidePicture?: true;
  /** As its page scrolls, it opens smaller where it would hide what the host needs on the air. */
  scrolls?: true;
  resizable?: false | ((data: PageData) => boolean);
  movable?: false;
  alwaysOnTop?: true;
  /** Its page reads answers of other origins. */
  crossOrigin?: true;
  parent?: WindowParent | ((data: PageData) => WindowParent | undefined);
  modal?: true;
  /** Where pages find its id. */
  idKey?: SettingOf<number>;
  /** Does not come back where it stood last. */
  forgetsPlace?: true;
  /** Its page has it shown. */
  opensHidden?: true;
  /** What its page learns beside what the opener gave. */
  adds?: () => PageData;
}

/** The page of a window whose row depends on the service's page that it shows. */
export const HOSTED_PAGE = "hostedPage";

const size = (width: number, height: number): Size => ({ width, height });

const withoutMargin = (whole: Size | undefined): Size | undefined =>
  whole && size(whole.width - 2 * WINDOW_BORDER_MARGIN, whole.height - 2 * WINDOW_BORDER_MARGIN);

/** Stays in sight while the host works in the workbench. */
const overWorkbench = { parent: { type: WindowType.STREAMING } };

export const windowTable: Readonly<Record<WindowType, WindowRow | undefined>> = {
  /** Depends on the service's page that it shows. */
  [WindowType.IFRAME_MODAL]: undefined,
  // names of the service that open no window here
  [WindowType.WORKER]: undefined,
  [WindowType.LINKMIC]: undefined,
  [WindowType.SETTLE]: undefined,

  [WindowType.LOGIN]: {
    page: "login",
    title: "登录",
    size: (data, desk) => (isCard(data) ? size(880, 540) : workbenchMinimum(data, desk)),
    minimum: (data, desk) => (isCard(data) ? size(300, 400) : workbenchMinimum(data, desk)),
    resizable: (data) => !isCard(data),
    crossOrigin: true,
    // a live goes on beneath the card, and cannot be ended before the host has signed in
    parent: (data) => (isCard(data) ? overWorkbench.parent : undefined),
    forgetsPlace: true,
  },
  [WindowType.LOGIN_REDIRECT]: {
    page: "loginRedirect",
    title: " ", // the page of the service says itself what it is
    size: size(870, 550),
    resizable: false,
    movable: false,
    parent: { type: WindowType.LOGIN },
    modal: true,
    forgetsPlace: true,
    opensHidden: true,
  },
  [WindowType.STREAMING]: {
    page: "streaming",
    title: "推流",
    size: workbenchMinimum,
    idKey: StoreKey.STEAMING_WIN_ID,
    forgetsPlace: true,
  },
  [WindowType.STREAMING_CONTAINER]: {
    page: "streamingContainer",
    title: "推流容器",
    size: (_data, { screen }) => getMainWindowSize(screen),
    minimum: workbenchMinimum,
    crossOrigin: true,
    forgetsPlace: true,
  },
  [WindowType.CREATE_SOURCE]: {
    page: "createSource",
    title: "添加元素",
    size: size(600, 540),
    resizable: false,
    ...overWorkbench,
    modal: true,
  },
  [WindowType.SOURCE_EDIT]: {
    page: "sourceEdit",
    besidePicture: true,
    ...overWorkbench,
    title: "元素编辑",
    headline: ({ sourceType }) => sourceEditorHead(sourceType).title,
    size: ({ size: wished, sourceType }) => {
      const { width, height } = (wished ?? {}) as PageData;
      const own = withoutMargin(sourceEditorHead(sourceType).size);
      return own ?? size(lengthOr(width, 610), lengthOr(height, 420));
    },
    minimum: ({ sourceType }) => withoutMargin(sourceEditorHead(sourceType).size) ?? size(570, 80),
    shrinks: true,
    resizable: false,
    crossOrigin: true,
  },
  [WindowType.GLOBAL_STREAM_SETTING]: {
    page: "liveSettings",
    title: "直播设置",
    size: size(560, 360),
    pageSize: size(560, 329),
    resizable: false,
    ...overWorkbench,
    adds: () => ({ cpuName: processorName(), totalMemory: totalmem() }),
  },
  [WindowType.ABOUT]: {
    page: "about",
    ...overWorkbench,
    title: "关于",
    size: size(500, 360),
    resizable: false,
    adds: () => ({
      title: "关于",
      cpuName: processorName(),
      totalMemory: totalmem(),
      architecture: process.arch,
    }),
  },
  [WindowType.FILTER_EDIT]: {
    page: "filterEditor",
    besidePicture: true,
    ...overWorkbench,
    title: "滤镜",
    size: size(800, 600),
    pageSize: size(800, 600),
    shrinks: true,
  },
  [WindowType.ROOM_STATUS_DETAIL]: {
    page: "roomStatus",
    ...overWorkbench,
    title: "直播间状态",
    size: size(560, 400),
    shrinks: true,
    resizable: false,
  },
  [WindowType.VOLCONTROL_DETAIL]: {
    page: "mixer",
    ...overWorkbench,
    title: "混音器",
    size: size(530, 650),
    pageSize: size(530, 650),
    scrolls: true,
    shrinks: true,
    resizable: false,
  },
  [WindowType.AUDIO_PLAYER]: {
    page: "musicPlayer",
    ...overWorkbench,
    title: titleOf,
    size: ({ height }) => size(400, lengthOr(height, 387)),
    pageSize: size(400, 387),
    idKey: StoreKey.AUDIO_PLAYER_WINDOW_ID,
  },
  [WindowType.SHARED_PAGE_MODAL]: {
    page: "sharedPage",
    size: DEFAULT_TOOL_SIZE, // until it shows a page
    resizable: false,
    ...overWorkbench,
    modal: true,
    forgetsPlace: true,
    opensHidden: true,
  },
  [WindowType.COMMENT_PAGE]: sidePanel("评论"),
  [WindowType.REWARD_DETAIL]: { ...sidePanel("礼物明细"), parent: { type: WindowType.STREAMING } },
  [WindowType.REWARD_RANK]: sidePanel("助力榜单"),
  [WindowType.ACTIVE_USER_PAGE]: sidePanel("实时观众"),
  [WindowType.ACTIVE_USER_DETAIL_PAGE]: {
    page: "livePanels",
    title: "用户详情",
    size: sidePanelBounds,
    minimum: size(560, 587),
    crossOrigin: true,
  },
  [WindowType.TRANSFORM_EDITOR]: {
    page: "transformEditor",
    besidePicture: true,
    title: "元素编辑变换",
    headline: () => "编辑变换",
    size: size(460, 410),
    pageSize: size(460, 410),
    ...overWorkbench,
  },
  [WindowType.INTERACT_MATERIAL]: {
    page: "props",
    besidePicture: true,
    ...overWorkbench,
    title: "互动道具",
    size: size(560, 410),
    minimum: size(400, 410),
    pageSize: size(560, 420),
  },
  [WindowType.EFFECT_MATERIAL]: {
    page: "props",
    besidePicture: true,
    ...overWorkbench,
    title: "特效道具",
    size: ({ height }) => size(560, lengthOr(height, 410)),
    minimum: size(400, 410),
  },
  [WindowType.LINKMIC_LIST]: {
    page: "linkmicList",
    title: ({ type }) => (Number(type) === LinkMicType.BB_MULTI_PK ? "多人PK" : "连麦列表"),
    ...overWorkbench,
    size: size(300, 550),
    crossOrigin: true,
  },
  [WindowType.PROJECTION_DISPLAY]: {
    page: "projection",
    title: ({ type }) => PROJECTION_TITLES[type as ProjectionKind] || "投屏",
    size: size(300, 577),
    crossOrigin: true,
  },
  [WindowType.AI_COPILOT]: {
    page: "assistant",
    title: "Orvessa直播智能助手",
    size: copilotBounds,
    resizable: false,
    crossOrigin: true,
    forgetsPlace: true,
  },
  [WindowType.CRASH_REPORT]: {
    page: "crashReport",
    title: "崩溃上报",
    size: size(360, 170),
    resizable: false,
    movable: false,
    ...overWorkbench,
    modal: true,
  },
  [WindowType.LIVE_RECORDER]: {
    page: "recorder",
    ...overWorkbench,
    title: "快捷录制",
    size: ({ height }) => size(400, lengthOr(height, 260)),
  },
  [WindowType.AUDIO_PLAYOUT]: {
    page: "voiceBroadcast",
    ...overWorkbench,
    title: "语音播报",
    size: ({ height }) => size(480, lengthOr(height, 380)),
    idKey: StoreKey.AUDIO_PLAYOUT_WINDOW_ID,
  },
  [WindowType.SHORTCUT_SETTING]: {
    page: "shortcutSettings",
    ...overWorkbench,
    title: "快捷键设置",
    size: size(450, 360),
    resizable: false,
  },
  [WindowType.SYSTEM_CONFIG]: {
    page: "systemConfig",
    ...overWorkbench,
    title: "系统设置",
    size: size(560, 400),
  },
  [WindowType.ATMOSPHERE_AUDIO_MATERIAL]: {
    page: "ambientSounds",
    title: "氛围音效",
    size: size(298, 343),
    alwaysOnTop: true,
    ...overWorkbench,
    idKey: StoreKey.AUDIO_MATERIAL_PLAYER_WINDOW_ID,
  },
  [WindowType.AI_DECORATE]: {
    page: "aiDecoration",
    besidePicture: true,
    ...overWorkbench,
    title: "AI装修",
    size: size(530, 619),
    scrolls: true,
    resizable: false,
  },
  [WindowType.MATTING_EDIT]: {
    page: "mattingEdit",
    besidePicture: true,
    ...overWorkbench,
    title: "免扣区域设置",
    headline: () => "免抠区域设置",
    size: size(326, 617),
    resizable: false,
    crossOrigin: true,
  },
  [WindowType.GREEM_MATERIAL]: {
    page: "greenMaterial",
    besidePicture: true,
    ...overWorkbench,
    title: "背景素材库",
    size: size(560, 510),
    scrolls: true,
    crossOrigin: true,
  },
  [WindowType.CLIENT_UPDATER]: {
    page: "clientUpdater",
    title: "更新",
    size: size(480, 360),
    resizable: false,
    movable: false,
    modal: true,
  },
};

/** The folder of a window's page. */
export function pageFolder(type: string): string | undefined {
  return type === WindowType.IFRAME_MODAL ? HOSTED_PAGE : windowTable[type as WindowType]?.page;
}

function isCard(data: PageData): boolean {
  return data["displayType"] === "card";
}

/** The login window and the workbench open as small as they can be. */
function workbenchMinimum(_data: PageData, { screen }: Desk): Size {
  const { minWidth, minHeight } = getMainWindowSize(screen);
  return size(Math.min(minWidth, 1440), Math.min(minHeight, 900));
}

function sidePanel(title: string): WindowRow {
  return {
    page: "livePanels",
    title,
    size: sidePanelBounds,
    minimum: size(360, 570),
    crossOrigin: true,
    alwaysOnTop: true,
  };
}

/** Beside the workbench's right edge, or near the middle of the screen while there is none. */
function sidePanelBounds(data: PageData, desk: Desk): Bounds {
  const { screen, workbench } = desk;
  if (workbench) {
    const x = Math.max(screen.x + screen.width, workbench.x + workbench.width) - 360;
    const y = workbench.y + 100;
    const height = Math.max(
      570,
      Math.min(workbench.height - 100, heightAboveFooter({ x, y }, desk)),
    );
    return { width: 360, height, x, y };
  }
  return {
    width: 360,
    height: lengthOr(data["height"], 570),
    x: lengthOr(data["pos-x"], screen.x + screen.width / 2 - 200),
    y: lengthOr(data["pos-y"], screen.y + screen.height / 2 - 200),
  };
}

/** A higher panel at that place would hide the buttons with which the host goes on and off the air. */
function heightAboveFooter({ x, y }: { x: number; y: number }, { places }: Desk): number {
  const { footer } = places;
  const isOverIt = footer && x < footer.x + footer.width;
  return isOverIt ? footer.y - y - 2 * WINDOW_BORDER_MARGIN : Infinity;
}

/**
 * The assistant's panel, hung on a point by the middle of its upper edge; lower where it would hide whether viewers
 * see the host.
 */
function copilotBounds({ position }: PageData, desk: Desk): Bounds {
  const { workbench, workAreaAt, places } = desk;
  const panel = { width: 400, height: 837 };
  const point =
    asPoint(position) ??
    (workbench && { x: workbench.x + workbench.width - 200 - 20, y: workbench.y + 45 });
  if (point) {
    const { profile } = places;
    const x = point.x - panel.width / 2;
    const y = Math.max(point.y, profile ? profile.y + profile.height : 0);
    return { ...panel, height: Math.min(panel.height, heightAboveFooter({ x, y }, desk)), x, y };
  }
  const area = workAreaAt();
  return {
    ...panel,
    x: area.x + (area.width - panel.width) / 2,
    y: area.y + (area.height - panel.height) / 2,
  };
}

function asPoint(value: unknown): { x: number; y: number } | undefined {
  const { x, y } = (value ?? {}) as PageData;
  return typeof x === "number" && typeof y === "number" ? { x, y } : undefined;
}

export function titleOf({ innerInfo }: PageData): string {
  const { title } = (innerInfo ?? {}) as PageData;
  return typeof title === "string" ? title : "";
}

/** A length that a page asked for, where it is one. */
export function lengthOr(value: unknown, otherwise: number): number {
  const length = Number(value);
  return length > 0 && Number.isFinite(length) ? length : otherwise;
}
