/*
 * Asks the workbench to adjust the green screen by AI and deals with its answer. The hook's adjust
 * sends the request and marks it as running; the answer arrives separately through a workbench
 * listener, which ends that mark and passes the answer to take. There it becomes a toast or a
 * question to the host, and a refusal sends settings back.
 */
import { useEffect, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { GreenScreenKind } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type SourceEditStore, useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { recordCustom } from "#renderer/base/usageRecords.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";
import type { GreenAiAnswer } from "#windows/messages/green.ts";

const tracker = componentTracker("GREEN_CONFIG");

/**
 * Without an answer, as when a request is sent, only c1 goes along; c2 to c6 are added when there
 * is one.
 */
function note(eventId: string, answer?: GreenAiAnswer): void {
  const { response, requestId, params, settings, time } = answer ?? {};
  tracker.sendClk({
    eventId,
    c1: localStore.get(StoreKey.CURRENT_LIVE_ID),
    ...(answer && {
      c2: response,
      c3: requestId,
      c4: params,
      c5: JSON.stringify(settings),
      c6: time,
    }),
  });
  sendUsage("GreenAIAction", { action: `GREEN_${eventId}`, response, from: "source-edit" });
}

/** The service's own look at the green screen; what it finds holds until the host says no. */
export function useGreenAdjustment(screenType: GreenScreenKind) {
  const store = useSourceEdit();
  const [isAdjusting, setAdjusting] = useState(false);
  // The effect returns what workbench.on gives, for React to call as cleanup. Listening anew when
  // screenType changes keeps take from using an old one.
  useEffect(
    () =>
      workbench.on({
        GREEN_AI_ADJUST_CALLBACK([answer]) {
          rendererLogger.info("GreenScreen AI Adjust: ", answer);
          // Ends before take, which may wait long for the host's choice.
          setAdjusting(false);
          void take(store, answer, screenType);
        },
      }),
    [store, screenType],
  );
  const adjust = () => {
    if (screenType === GreenScreenKind.OTHER) return;
    setAdjusting(true);
    note("AI_ADJUST_EMIT");
    workbench.say("GREEN_AI_ADJUST", [store.page.sourceId]);
  };
  return { isAdjusting, adjust };
}

async function take(
  store: SourceEditStore,
  answer: GreenAiAnswer,
  screenType: GreenScreenKind,
): Promise<void> {
  const { type, message, settings } = answer;
  if (type === "info") {
    toast.info(message);
    note("AI_ADJUST_GOOD", answer);
  } else if (type === "error") {
    toast.error(message);
    note("AI_ADJUST_ERROR", answer);
  } else {
    const choice = await confirm({
      title: "提示",
      content: message,
      width: 360,
      showCancel: true,
      cancelText: "取消",
    });
    // Closing the dialog in any way other than confirming counts as a refusal.
    const isKept = choice === DialogResult.confirm;
    note(isKept ? "AI_ADJUST_APPLY" : "AI_ADJUST_CANCEL", answer);
    if (isKept) recordCustom("source-edit", "GreenConfig__aICanShuJiaoZhun_apply");
    const { sourceId } = store.page;
    // Keeping needs no message to the workbench; a refusal without settings has nothing to send
    // back.
    if (isKept || !settings) return;
    const before = { sourceId, signal: "setAll", data: { ...settings }, screenType };
    workbench.say(IpcChannel.EVENT_GREEN_SETTING, before);
  }
}
