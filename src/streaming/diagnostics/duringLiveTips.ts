import { debounce, throttle } from "lodash-es";
import { makeAutoObservable, observableRef } from "mobx";

import {
  AutoOptimizeActionType,
  type DetectedException,
  ExceptionActionType,
  ExceptionTipType,
  TipLevel,
} from "#common/exceptions.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import {
  customActionLabel,
  customTipConfig,
  hasPage,
  isCustomException,
  tipActionOf,
} from "#renderer/diagnosis/exceptionDetectUtils.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { reportTip } from "#streaming/diagnostics/detectReports.ts";
import { duringLiveOptions, runExceptionAction } from "#streaming/diagnostics/exceptionActions.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { showTipToast } from "#streaming/diagnostics/showTipToast.tsx";
import { tipModal } from "#streaming/diagnostics/TipModal.tsx";
import { Matter } from "#streaming/sdk/matters.ts";
import { programme } from "#streaming/sdk/programme.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { streamWords } from "#streaming/state/streamWords.ts";
import { RoomStatusDetailTab } from "#windows/roomStatus.ts";

/** What the host hears of exceptions while he is live: seldom, once for each kind, and with what mends it. */

const marks = clickLog("streaming");
const modalMarks = {
  fix: marks("during-live-detect__exception-detect-modal-button"),
  close: marks("during-live-detect__woZhiDaoLe", "woZhiDaoLe", "我知道了"),
};
const toastMark = marks("during-live-detect__exception-detect-message-action-btn");

const MOST_TOASTS = 3;
const TOAST_SECONDS = 3;
const KEY = "_exception-detect-toast_";
/** What others tell of, too. */
const matters: Readonly<Partial<Record<number, Matter>>> = {
  [ExceptionTipType.NETWORK_ERROR]: Matter.ON_AIR,
  [ExceptionTipType.STREAM_ERROR]: Matter.ON_AIR,
  [ExceptionTipType.NO_SOUND]: Matter.VOICE,
  [ExceptionTipType.AUDIO_BAD_MUTE]: Matter.VOICE,
  [ExceptionTipType.LOW_FPS]: Matter.MACHINE,
  [ExceptionTipType.CPU_3RD_COST]: Matter.MACHINE,
  [ExceptionTipType.GPU_3RD_COST]: Matter.MACHINE,
  [ExceptionTipType.MEMORY_3RD_COST]: Matter.MACHINE,
  [ExceptionTipType.ADJUST_TARGET_FPS]: Matter.MACHINE,
};
/** Nobody reads them while the program tries itself. */
const isRunTest = localStore.isOn(StoreKey.APP_RUN_TEST);

/** The tip's number; nothing for one that cannot be read, which is never told. */
function tipTypeOf({ data }: DetectedException): number | undefined {
  const type = data?.tips_type;
  return type === undefined || type === "" || Number.isNaN(Number(type)) ? undefined : Number(type);
}

const tipOf = (exception: DetectedException) =>
  customTipConfig(exception) ??
  rootStore().exceptionDetect.getDuringLiveDetectConfig()?.tipConfigMap[
    textOf(exception.data?.tips_type)
  ];

function buttonOf(exception: DetectedException): { name: string } | undefined {
  const { disableDetectionActions, disableAutoOptimizeActions } = duringLiveOptions();
  const tips = rootStore().exceptionDetect.getDuringLiveDetectConfig()?.tipConfigMap ?? {};
  return (
    customActionLabel(exception) ??
    tipActionOf(exception, tips, disableDetectionActions, disableAutoOptimizeActions)
  );
}

/** Counts the tip, and says whether it was shown often enough. */
function isTold(exception: DetectedException, type: number): boolean {
  const { exceptionDetect } = rootStore();
  const options = duringLiveOptions();
  const isExempt = options.disableTipThresholdTypes.some((each) => isSameString(each, type));
  const counts = exceptionDetect.exceptionDetectTipCountMap;
  const count = counts[type] ?? 0;
  if (!isCustomException(exception) && !isExempt && count >= options.exceptionDetectTipThreshold)
    return true;
  const isFull = Object.keys(counts).length > options.maxExceptionDetectTipThresholdMapSize;
  exceptionDetect.exceptionDetectTipCountMap = { ...(!isFull && counts), [type]: count + 1 };
  return false;
}

const tell = throttle(
  (exception: DetectedException) => {
    const type = tipTypeOf(exception);
    if (type === undefined || isRunTest || !duringLiveOptions().isAllowShowExceptionDialog) return;
    const tip = tipOf(exception);
    const dialog = tip?.dialogConfig;
    if (!dialog || isTold(exception, type)) return;
    const button = dialog.enableAction ? buttonOf(exception) : undefined;
    const fix = button && {
      text: button.name,
      run() {
        if (isCustomException(exception) && !hasPage(exception))
          openRoomStatus(RoomStatusDetailTab.DETECT);
        else runExceptionAction(tip.actionType ?? ExceptionActionType.NULL, exception.data?.args);
      },
    };
    const { title = "", content = "", level = TipLevel.WARN, order = 0 } = dialog;
    if (dialog.type === "modal") {
      const modal = { title, content, level, order, duration: 0, fix, closeText: "我知道了" };
      if (!tipModal.show({ ...modal, marks: modalMarks })) return;
    } else if (dialog.type === "toast") showToast(type, { text: content, level, fix });
    else return;
    reportTip("during", dialog.type, type);
  },
  1000,
  { trailing: false },
);

/** The oldest first. */
let toastKeys: readonly string[] = [];

function showToast(
  type: number,
  tip: Pick<Parameters<typeof showTipToast>[0], "text" | "level" | "fix">,
) {
  if (toastKeys.some((key) => key.startsWith(`${type}_`))) return;
  const about = matters[type];
  if (about === Matter.ON_AIR && streamWords().notice) return; // which says more, and stays
  const forget = (key: string) => {
    toastKeys = toastKeys.filter((each) => each !== key);
  };
  while (toastKeys.length > MOST_TOASTS) {
    const [oldest = ""] = toastKeys;
    forget(oldest);
    toast.close(oldest);
  }
  const key = `${type}${KEY}${Date.now()}`;
  toastKeys = [...toastKeys, key];
  const onClose = () => forget(key);
  showTipToast({ ...tip, key, about, seconds: TOAST_SECONDS, mark: toastMark, onClose });
}

export interface ShownTip {
  readonly text: string;
  readonly level: TipLevel;
  readonly about?: Matter | undefined;
}

class StatusTip {
  shown: ShownTip | undefined = undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    makeAutoObservable(this, { shown: observableRef }, { autoBind: true });
  }

  show(tip: ShownTip, time: number): void {
    this.shown = tip;
    this.hideIn(time);
  }

  hideIn(time: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(this.hide, time);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.shown = undefined;
  }

  /** What it says of that is so no longer. */
  withdraw(matter: Matter): void {
    if (this.shown?.about === matter) this.hide();
  }
}

/** The short tip in the status bar. */
export const statusTip = new StatusTip();

const showInStatusBar = debounce(
  (exception: DetectedException) => {
    const type = tipTypeOf(exception);
    if (type === undefined) return;
    const tip = tipOf(exception);
    const isCustom = isCustomException(exception);
    if (!tip || !(isCustom || (tip.showInStatusBar && tip.statusBarDesc))) return;
    reportTip("during", "status-bar", type);
    const options = duringLiveOptions();
    statusTip.show(
      {
        text: tip.statusBarDesc ?? "",
        level: tip.tipLevel ?? TipLevel.WARN,
        about: matters[type],
      },
      isCustom ? options.statusBarShowCustomizeDuration : options.statusBarShowDetectDuration,
    );
  },
  3000,
  { leading: true, trailing: false },
);

/** The host was quicker than the check: his microphone is open again. */
const isMended = ({ data }: DetectedException): boolean =>
  data?.args?.actions?.some(
    ({ uuid = "", type }) =>
      isSameString(type, AutoOptimizeActionType.MUTE) &&
      programme().sources[uuid]?.sound?.muted === false,
  ) ?? false;

export function tellException(exception: DetectedException): void {
  if (isMended(exception)) return;
  tell(exception);
  showInStatusBar(exception);
}
