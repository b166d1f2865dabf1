import { expect, test } from "vitest";

import { DiagnosisSolutionAction, DiagnosisTipType } from "#common/diagnosis.ts";
import { FrameRate, Resolution } from "#common/streamSettings.ts";
import { execOptimizeAction } from "#streaming/diagnostics/optimizeActions.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming, exceptionDetect } = createRootStore();
streaming.streamSdk = startTestEngine();
const actionType = DiagnosisSolutionAction.SWITCH_LOW_POWER_MODE;
exceptionDetect.getBeforeLiveDetectConfig({
  detectTipConfig: [{ type: DiagnosisTipType.DEVICE_POWER, title: "电脑性能不足", actionType }],
  detectActionConfig: [{ type: actionType, tipType: "MESSAGE", actionTip: "已切换至低功耗模式" }],
});

const { RESOLUTION_1080X1920: large, RESOLUTION_720X1280: small } = Resolution;
const { FRAME_20FPS, FRAME_25FPS, FRAME_30FPS } = FrameRate;

test.each([
  ["large pictures", [large, FRAME_30FPS], [small, FRAME_25FPS], true],
  ["small pictures", [small, FRAME_25FPS], [small, FRAME_20FPS], true],
  ["few small pictures", [small, FRAME_20FPS], [small, FRAME_20FPS], false],
] as const)("a weak machine without an encoder sends less than %s", (_, before, after, success) => {
  const [resolutionType, fpsType] = before;
  streaming.updateGlobalSetting({ resolutionType, fpsType, showHwEncodeSwitch: false });
  const outcome = execOptimizeAction({
    tipType: DiagnosisTipType.DEVICE_POWER,
    isException: true,
    args: { actions: [{ actionType }] },
  });
  const { globalSetting: now } = streaming;
  expect([now.resolutionType, now.fpsType]).toEqual(after);
  expect(outcome.success).toBe(success);
});
