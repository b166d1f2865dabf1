import { expect, test, vi } from "vitest";

import { ExceptionDetectType, ExceptionTipType } from "#common/exceptions.ts";
import {
  handleDetectException,
  lowQualityExceptions,
} from "#streaming/diagnostics/duringLiveDetect.ts";
import { statusTip } from "#streaming/diagnostics/duringLiveTips.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { exceptionDetect, streaming } = createRootStore();
const tip = (type: number) => ({
  type,
  dialogConfig: { type: "toast", content: "画面卡顿" },
  showInStatusBar: true,
  statusBarDesc: "画面卡顿",
});
const slow = (name: string) => ({
  type: ExceptionDetectType.PERFORMANCE,
  data: { tips_type: ExceptionTipType.LOW_FPS, args: { names: [name] } },
});

test("a kind of tip is told twice a page; the window gets every exception, each once", () => {
  vi.useFakeTimers();
  exceptionDetect.getDuringLiveDetectConfig({
    options: { isAllowShowExceptionDialog: true },
    detectTipConfig: [tip(ExceptionTipType.LOW_FPS)],
  });
  const told = () => exceptionDetect.exceptionDetectTipCountMap[ExceptionTipType.LOW_FPS];
  handleDetectException(slow("a"));
  handleDetectException(slow("b")); // too soon after the first
  expect([told(), statusTip.shown?.text]).toEqual([1, "画面卡顿"]);
  for (const name of ["a", "c", "d"]) {
    vi.advanceTimersByTime(1100);
    handleDetectException(slow(name));
  }
  expect(told()).toBe(2);
  const waiting = streaming.detectedExceptionList.map(({ data }) => data?.args?.names?.[0]);
  expect(waiting).toEqual(["b", "a", "c", "d"]);
  vi.advanceTimersByTime(6000);
  expect(statusTip.shown).toBeUndefined();

  const item = { title: "画面模糊", tips: "画质", actionUrl: "https://a.example/" };
  const notices = lowQualityExceptions({
    msgData: JSON.stringify({ messageItemList: [item] }),
  });
  expect(notices[0]?.data?.tags).toEqual([{ label: "画质", type: "error" }]);
  handleDetectException(notices[0]!);
  vi.advanceTimersByTime(119_000);
  expect(statusTip.shown?.text).toBe("画面模糊");
  vi.useRealTimers();
});
