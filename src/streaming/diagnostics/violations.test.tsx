import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { DeviceKind } from "#common/sources.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { PreviewViolationMask } from "#streaming/diagnostics/PreviewViolationMask.tsx";
import { applyBlackScreenViolation, followViolations } from "#streaming/diagnostics/violations.ts";
import { followPreviewMouse } from "#streaming/preview/previewMouse.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore, rootStore, StoreProvider } from "#streaming/state/rootStore.tsx";
import { violationStore } from "#streaming/state/violationStore.ts";

const { streaming, dialog } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;
streamSdk.addSceneByName("场景");
const covers = () => streamSdk.getCurrentScene()?.getSourceListFlat().length;

const sound = (uuid: string, muted: boolean) => {
  const control = { uuid, muted, name: uuid, type: DeviceKind.INPUT, toJs: () => ({ uuid }) };
  const setMuted = (wish: boolean) => void (control.muted = wish);
  return Object.assign(control, { setMuted }) as unknown as VolControl;
};

test("a punishment covers and silences the live once, and gives back only what it took", () => {
  const [open, closed] = [sound("open", false), sound("closed", true)];
  streamSdk.volControls.push(open, closed);
  const end = followViolations();
  const punishment = { isEffect: true, isSilent: "true", punishTime: 60, punishId: 7 };
  applyBlackScreenViolation(punishment);
  applyBlackScreenViolation(punishment, { showDialog: false });
  expect([covers(), open.muted, closed.muted, dialog.hasConfirm()]).toEqual([1, true, true, true]);

  applyBlackScreenViolation({ isEffect: false, punishId: 8 });
  expect(violationStore.violationData?.isEffect).toBe(true);
  applyBlackScreenViolation({ isEffect: false, punishId: 7 });
  expect([covers(), open.muted, closed.muted, dialog.hasConfirm()]).toEqual([
    0,
    false,
    true,
    false,
  ]);
  end();
});

test("the button over the covered preview is the host's, not the preview's mouse", async () => {
  violationStore.violationData = {
    isEffect: true,
    liveId: "1",
    countdownUntil: Date.now() + 60_000,
    jumpLink: "https://a.example/",
  } as typeof violationStore.violationData;
  const page = await render(
    <Frame>
      <StoreProvider>
        <PreviewViolationMask />
      </StoreProvider>
    </Frame>,
  );
  rootStore().streaming.currentLiveDetail = { id: "1" } as typeof streaming.currentLiveDetail;
  const display = { onMouseLeftDown: vi.fn(), onMouseMove: vi.fn(), onMouseUp: vi.fn() };
  const end = followPreviewMouse(page.container, display as unknown as Display, vi.fn());
  const clicked = vi.fn((event: Event) => event.stopPropagation());
  const button = page.getByRole("button", { name: "查看违规详情" });
  await expect.element(button).toBeVisible();
  button.element().addEventListener("click", clicked);
  await button.click();
  expect([clicked.mock.calls.length, display.onMouseLeftDown.mock.calls.length]).toEqual([1, 0]);
  end();
});
