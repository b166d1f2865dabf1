import { expect, test, vi } from "vitest";

import {
  AutoOptimizeActionType,
  ExceptionDetectType,
  ExceptionTipType,
} from "#common/exceptions.ts";
import { DEFAULT_MICROPHONE } from "#platform/media/programme/programme.ts";
import { followDuringLiveDetect } from "#streaming/diagnostics/duringLiveDetect.ts";
import { statusTip, tellException } from "#streaming/diagnostics/duringLiveTips.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const MUTED = "麦克风已静音";

async function turn(muted: boolean): Promise<void> {
  main.change([{ do: "setSound", source: DEFAULT_MICROPHONE, sound: { muted } }]);
  await vi.advanceTimersByTimeAsync(5000);
}

test("nobody reads that he has silenced himself once his microphone is open again", async () => {
  vi.useFakeTimers();
  const type = ExceptionTipType.AUDIO_BAD_MUTE;
  const tip = { type, showInStatusBar: true, statusBarDesc: MUTED };
  createRootStore().exceptionDetect.getDuringLiveDetectConfig({ detectTipConfig: [tip] });
  const end = followDuringLiveDetect(startTestEngine());
  const find = () => {
    const actions = [{ uuid: DEFAULT_MICROPHONE, type: AutoOptimizeActionType.MUTE }];
    tellException({
      type: ExceptionDetectType.AUDIO,
      data: { tips_type: type, args: { actions } },
    });
    return statusTip.shown?.text;
  };
  await turn(true);
  expect(find()).toBe(MUTED);
  await turn(false);
  expect(statusTip.shown).toBeUndefined();
  expect(find()).toBeUndefined(); // a check that was slower than he
  end();
  vi.useRealTimers();
});
