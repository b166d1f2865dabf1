import {
  type AutoOptimizeActionType,
  ExceptionActionType,
  ExceptionDetectType,
  ExceptionTipType,
} from "#common/exceptions.ts";
import { WindowType } from "#common/windowType.ts";
import { isPreAtLoad } from "#renderer/base/appInfo.ts";

/** What holds for exceptions of a running live where the service says nothing else. */
export const exceptionDetectDefaults = {
  /** The tips of a group say the same to the host. */
  sameTips: [[ExceptionTipType.LOW_FPS, ExceptionTipType.ADJUST_TARGET_FPS]] as readonly (readonly (
    | ExceptionTipType
    | undefined
  )[])[],
  /** Which window shows them; a type that none has goes nowhere. */
  windows: [
    [
      WindowType.ROOM_STATUS_DETAIL,
      [
        ExceptionDetectType.PERFORMANCE,
        ExceptionDetectType.SOURCE_COST,
        ExceptionDetectType.SOURCE_OPEN,
        ExceptionDetectType.AUDIO,
        ExceptionDetectType.NETWORK,
        ExceptionDetectType.USB,
        ExceptionDetectType.FFMPEG_SOURCE_INFO,
        ExceptionDetectType.ADJUST_TARGET_FPS,
        ExceptionDetectType.STREAM_STATE,
        ExceptionDetectType.DSHOW,
        ExceptionDetectType.LOW_QUALITY,
      ],
    ],
    [WindowType.AI_COPILOT, [ExceptionDetectType.ACTIVE_CALL]],
  ] as readonly [WindowType, readonly ExceptionDetectType[]][],
  buttonNames: {
    [ExceptionActionType.OPEN_TSKMGR]: "任务管理",
    [ExceptionActionType.OPEN_VOLCONTROL]: "音频控制",
    [ExceptionActionType.AUTO_OPTIMIZE]: "一键优化",
  } as Partial<Record<string, string>>,
  options: {
    /** Milliseconds that a tip stays in the status bar. */
    statusBarShowDetectDuration: 5000,
    /** The same for what the service says about the quality. */
    statusBarShowCustomizeDuration: 120_000,
    maxExceptionDetectSize: 200,
    /** So often a page shows one kind of tip. */
    exceptionDetectTipThreshold: 2,
    maxExceptionDetectTipThresholdMapSize: 1000,
    /** These are shown as often as they come. */
    disableTipThresholdTypes: [] as readonly ExceptionTipType[],
    /** Whether the host is told in toasts and dialogs while he is live. */
    isAllowShowExceptionDialog: isPreAtLoad,
    disableDetectionActions: [] as readonly ExceptionActionType[],
    disableAutoOptimizeActions: [] as readonly AutoOptimizeActionType[],
  },
};
