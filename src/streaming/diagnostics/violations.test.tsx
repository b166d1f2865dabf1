import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { steadyNow } from "#common/steadyNow.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { PreviewViolationMask } from "#streaming/diagnostics/PreviewViolationMask.tsx";
import {
  applyBlackScreenViolation,
  endWithLive,
  followViolations,
} from "#streaming/diagnostics/violations.ts";
import { followPreviewMouse } from "#streaming/preview/previewMouse.ts";
import type { Display } from "#streaming/sdk/models/display.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore, rootStore, StoreProvider } from "#streaming/state/rootStore.tsx";
import { violationStore } from "#streaming/state/violationStore.ts";

const { streaming, dialog } = createRootStore();
const streamSdk = startTestEngine();
streaming.streamSdk = streamSdk;
streamSdk.addSceneByName("场景");
const cover = () => main.state.programme.cover;

test("a punishment covers what leaves, not the host's scenes, until it is taken back", () => {
  const end = followViolations(rootStore());
  const scene = streamSdk.getCurrentScene();
  const punishment = { isEffect: true, isSilent: "true", punishTime: 60, punishId: 7 };
  applyBlackScreenViolation(punishment);
  applyBlackScreenViolation(punishment, { showDialog: false });
  expect([cover()?.isSilent, scene?.sources.length, dialog.hasConfirm()]).toEqual([true, 0, true]);

  applyBlackScreenViolation({ isEffect: false, punishId: 8 });
  expect(cover()).toBeDefined();
  applyBlackScreenViolation({ isEffect: false, punishId: 7 });
  expect([cover(), dialog.hasConfirm()]).toEqual([undefined, false]);
  end();
});

test("a page that has come back finds the punishment, which ends with the live's last picture", async () => {
  applyBlackScreenViolation({ isEffect: true, punishId: 9 }, { showDialog: false });
  const before = followViolations(rootStore());
  before();
  violationStore.violationData = undefined; // the page was lost
  const end = followViolations(rootStore());
  expect(violationStore.violationData).toMatchObject({ punishId: "9" });

  main.report({ isPushing: true });
  endWithLive();
  await Promise.resolve();
  expect(cover()).toBeDefined();
  main.report({ isPushing: false });
  await expect.poll(cover).toBeUndefined();
  end();
});

test("the button over the covered preview is the host's, not the preview's mouse", async () => {
  violationStore.violationData = {
    isEffect: true,
    liveId: "1",
    countdownUntil: steadyNow() + 60_000,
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
