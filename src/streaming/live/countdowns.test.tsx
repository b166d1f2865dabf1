import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { steadyNow } from "#common/steadyNow.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { PreviewViolationMask } from "#streaming/diagnostics/PreviewViolationMask.tsx";
import { useCountdown } from "#streaming/linkmic/countdown.ts";
import { DialogModal } from "#streaming/live/DialogModal.tsx";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { countDownDelay, delayCountdown } from "#streaming/state/delayStream.ts";
import { createRootStore, StoreProvider } from "#streaming/state/rootStore.tsx";
import { violationStore } from "#streaming/state/violationStore.ts";

const TEN_MINUTES = 600;
const until = steadyNow() + TEN_MINUTES * 1000;

const Contest = () => <p>对战还有{Math.ceil(useCountdown(until, vi.fn()) / 1000)}秒</p>;

afterEach(() => void vi.restoreAllMocks());

test("no countdown ends or grows when the machine's clock is set", async () => {
  const { streaming, dialog } = createRootStore();
  streaming.currentLiveDetail = { id: "1" };
  violationStore.setViolationData({ type: 1, isEffect: true, liveId: "1", countdownUntil: until });
  await render(
    <Frame>
      <StoreProvider>
        <PreviewViolationMask />
        <Contest />
        <DialogModal />
      </StoreProvider>
    </Frame>,
  );
  startTestEngine();
  main.report({ isPushing: true, delayedUntil: Date.now() + TEN_MINUTES * 1000 });
  const end = countDownDelay();
  dialog.showAnchorCorrection({ traceId: "1", requireTime: TEN_MINUTES });
  void confirm({ content: "在吗", countdowntime: TEN_MINUTES, autoCloseWhenCountdownEnd: true });
  const real = Date.now;
  for (const hours of [2, -2]) {
    vi.spyOn(Date, "now").mockImplementation(() => real() + hours * 3_600_000);
    await new Promise((done) => setTimeout(done, 2100)); // each has counted on
    for (const left of [
      /00:09:\d\d 后恢复正常/,
      /对战还有5\d\d秒/,
      /重读\(5\d\d\)/,
      /09:\d\d 后自动关闭/,
    ])
      expect(document.body.innerText).toMatch(left);
    expect(String(delayCountdown.streamDelayCountdownSecond)).toMatch(/^5\d\d$/);
  }
  end();
});
