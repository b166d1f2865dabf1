import { expect, test, vi } from "vitest";

import { ExceptionDetectType, ExceptionTipType } from "#common/exceptions.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { duringLiveDetectStore } from "#renderer/base/stores.ts";
import {
  handleDetectException,
  handOverExceptions,
  lowQualityExceptions,
} from "#streaming/diagnostics/duringLiveDetect.ts";
import { statusTip } from "#streaming/diagnostics/duringLiveTips.ts";
import { takeRoomStatusBack } from "#streaming/diagnostics/roomStatusAnswers.ts";
import { tipModal } from "#streaming/diagnostics/TipModal.tsx";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const { exceptionDetect } = createRootStore();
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
  handOverExceptions(true, 1);
  const waiting = duringLiveDetectStore.get("pendingDetectData");
  expect(waiting?.map(({ data }) => data?.args?.names?.[0])).toEqual(["b", "a", "c", "d"]);
  handOverExceptions(false, 1);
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

test("a dialog needs no order to be shown, and only a higher one takes its place", () => {
  vi.useFakeTimers();
  exceptionDetect.duringLiveDetectConfig = undefined;
  const dialogs = [{ title: "a" }, { title: "b" }, { title: "c", order: 1 }];
  exceptionDetect.getDuringLiveDetectConfig({
    options: { isAllowShowExceptionDialog: true },
    detectTipConfig: dialogs.map((dialog, index) => ({
      type: index + 1000,
      dialogConfig: { type: "modal", ...dialog },
    })),
  });
  const shown = dialogs.map((_, index) => {
    vi.advanceTimersByTime(1100);
    handleDetectException({
      type: ExceptionDetectType.PERFORMANCE,
      data: { tips_type: index + 1000 },
    });
    return tipModal.shown?.title;
  });
  expect(shown).toEqual(["a", "a", "c"]);
  tipModal.close();
  vi.useRealTimers();
});

test("a page that comes after a lost one goes on telling the window that is open", async () => {
  fakeShell.answer(IpcChannel.GET_WINDOW_HANDLE, () => 7);
  takeRoomStatusBack();
  await Promise.resolve();
  handleDetectException(slow("e"));
  const told = fakeShell.posted
    .filter(([channel]) => channel === IpcChannel.SEND_TO_WINDOW_BY_TYPE)
    .map(([, message]) => (message as { event: string }).event);
  expect(told).toContain(WindowEvent.EVENT_DURING_LIVE_DETECT_RESULT);
});
