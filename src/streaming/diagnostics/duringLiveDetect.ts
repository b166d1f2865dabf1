import { reaction } from "mobx";

import {
  type DetectedException,
  AutoOptimizeActionType,
  ExceptionDetectType,
  ExceptionTipType,
} from "#common/exceptions.ts";
import { WindowEvent } from "#common/ipcChannel.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { lowQualityNoticeBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { idOf, tellWindow } from "#renderer/base/otherWindows.ts";
import { duringLiveDetectStore } from "#renderer/base/stores.ts";
import { isSameTip, windowTypeOfException } from "#renderer/diagnosis/exceptionDetectUtils.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { reportException } from "#streaming/diagnostics/detectReports.ts";
import { statusTip, tellException } from "#streaming/diagnostics/duringLiveTips.ts";
import { duringLiveOptions } from "#streaming/diagnostics/exceptionActions.ts";
import { Matter } from "#streaming/sdk/matters.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { hostUnheard } from "#streaming/state/microphone.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { assistant } from "#windows/assistant.ts";
import { roomStatus } from "#windows/roomStatus.ts";

/** Hears what goes wrong while a live runs, from the engine and from the service. Returns what ends it. */
export function followDuringLiveDetect(streamSdk: StreamSdk): () => void {
  const ends = [
    // the stream arrives again: the status bar need not say otherwise
    reaction(
      () => onAir.isInterrupted,
      (isInterrupted) => isInterrupted || statusTip.withdraw(Matter.ON_AIR),
    ),
    // he is heard again
    reaction(hostUnheard, (why) => {
      if (why) return;
      statusTip.withdraw(Matter.VOICE);
      toast.close(Matter.VOICE);
    }),
    streamSdk.onExceptionDetectCallbacks((found) => {
      const { extInfo } = found as { extInfo?: unknown };
      const exception = safeJsonParse(textOf(extInfo)) as DetectedException | undefined;
      if (exception) route(exception);
    }),
    lowQualityNoticeBus.on("LOW_QUALITY_NOTICE", (message) => {
      for (const exception of lowQualityExceptions(message)) handleDetectException(exception);
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}

function route(exception: DetectedException): void {
  const window = windowTypeOfException(exception.type);
  if (window === WindowType.ROOM_STATUS_DETAIL) {
    reportException(exception.type, exception.data?.tips_type);
    handleDetectException(exception);
  } else if (window === WindowType.AI_COPILOT)
    tellWindow(assistant, WindowEvent.EVENT_DURING_LIVE_DETECT_RESULT, exception);
}

interface LowQualityItem {
  title?: string;
  desc?: string;
  actionUrl?: string;
  actionTitle?: string;
  tips?: string;
  messageTime?: number | string;
}

/** The service's word on what viewers see, as exceptions of our own. */
export function lowQualityExceptions(message: unknown): DetectedException[] {
  const { msgData } = (message ?? {}) as { msgData?: unknown };
  const data = typeof msgData === "string" ? safeJsonParse(msgData) : msgData;
  const { messageItemList } = (data ?? {}) as { messageItemList?: readonly LowQualityItem[] };
  if (!Array.isArray(messageItemList)) return [];
  return (messageItemList as readonly LowQualityItem[]).map(
    ({ title = "", desc = "", actionUrl, actionTitle, tips = "", messageTime }) => ({
      type: ExceptionDetectType.LOW_QUALITY,
      ...(messageTime !== undefined && { timestamp: messageTime }),
      data: {
        unique: false,
        tips_type: ExceptionTipType.NULL,
        title,
        desc,
        tags: tips === "" ? [] : [{ label: tips, type: "error" }],
        args: {
          actions: [
            {
              type: AutoOptimizeActionType.OPEN_URL,
              param: { url: actionUrl, actionLabel: actionTitle },
            },
          ],
        },
      },
    }),
  );
}

/** The room status window that has what came before it opened: from then on it hears of each at once. */
let listener: number | undefined;

/** On a busy machine a window goes without a word, or its last one comes late. */
const isHeard = (): boolean => listener !== undefined && listener === idOf(roomStatus);

/** What the next one gets. */
let detectedExceptionList: readonly DetectedException[] = [];

export function handleDetectException(exception: DetectedException): void {
  if (isHeard()) tellWindow(roomStatus, WindowEvent.EVENT_DURING_LIVE_DETECT_RESULT, exception);
  else {
    listener = undefined;
    const stamped = { timestamp: Date.now(), ...exception };
    const others = detectedExceptionList.filter((known) => !isSameTip(known, exception));
    const most = duringLiveOptions().maxExceptionDetectSize;
    detectedExceptionList = [...others, stamped].slice(-most);
  }
  tellException(exception);
}

/** The list tells of one live: with the next it begins anew. */
export function beginExceptionsOf(liveId: string): void {
  if (duringLiveDetectStore.get("liveId") === liveId) return;
  detectedExceptionList = [];
  duringLiveDetectStore.set({ liveId, cachedDetectData: [], pendingDetectData: [] });
}

/** The room status window with this id has opened or closed. */
export function handOverExceptions(isOpen: boolean, window: number): void {
  if (!isOpen && window !== listener) return; // what has come since waits for the next one
  const waiting = detectedExceptionList;
  detectedExceptionList = [];
  listener = isOpen ? window : undefined;
  if (!isOpen) duringLiveDetectStore.set("pendingDetectData", []);
  else if (waiting.length > 0) {
    duringLiveDetectStore.set("pendingDetectData", waiting);
    tellWindow(roomStatus, WindowEvent.EVENT_LOAD_PENDING_DETECTED_EXCEPTION, {});
  }
}
