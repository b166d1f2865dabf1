import { expect, test, vi } from "vitest";

import { DiagnosisSolutionAction, DiagnosisTipType } from "#common/diagnosis.ts";
import { ExceptionActionType } from "#common/exceptions.ts";
import { FrameRate, Resolution } from "#common/streamSettings.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { runExceptionAction } from "#streaming/diagnostics/exceptionActions.ts";
import { execOptimizeAction } from "#streaming/diagnostics/optimizeActions.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { streaming, exceptionDetect } = createRootStore();
streaming.streamSdk = startTestEngine();
const actionType = DiagnosisSolutionAction.SWITCH_LOW_POWER_MODE;
const { OPEN_TASK_MGR } = DiagnosisSolutionAction;
exceptionDetect.getBeforeLiveDetectConfig({
  detectTipConfig: [
    { type: DiagnosisTipType.DEVICE_POWER, title: "电脑性能不足", actionType },
    { type: DiagnosisTipType.DEVICE_CPU_USE, title: "CPU占用过高", actionType: OPEN_TASK_MGR },
  ],
  detectActionConfig: [
    { type: actionType, tipType: "MESSAGE", actionTip: "已切换至低功耗模式" },
    { type: OPEN_TASK_MGR, tipType: "MESSAGE", actionTip: "已打开任务管理器" },
  ],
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

const noneIsThere = () => Promise.reject(new Error("none"));

test.each([
  ["there is one", () => undefined, "已打开任务管理器"],
  ["none is installed", noneIsThere, "这台电脑没有任务管理器，请直接关闭占用较高的程序"],
])("the task manager has opened only where %s", async (_, answer, words) => {
  const shown = vi.spyOn(toast, "success");
  const failed = vi.spyOn(toast, "error");
  Object.defineProperty(main.answers, "openTaskManager", { get: answer, configurable: true });
  execOptimizeAction({
    tipType: DiagnosisTipType.DEVICE_CPU_USE,
    isException: true,
    args: { actions: [{ actionType: OPEN_TASK_MGR }] },
  });
  const told = () => [...shown.mock.calls, ...failed.mock.calls].map(([text]) => text);
  await expect.poll(told).toEqual([words]);
  vi.restoreAllMocks();
});

test("a notice's button for a task manager that is not there says so", async () => {
  const failed = vi.spyOn(toast, "error");
  Object.defineProperty(main.answers, "openTaskManager", { get: noneIsThere, configurable: true });
  runExceptionAction(ExceptionActionType.OPEN_TSKMGR, undefined);
  await expect.poll(() => failed.mock.lastCall?.[0]).toMatch(/^这台电脑没有任务管理器/);
  vi.restoreAllMocks();
});
