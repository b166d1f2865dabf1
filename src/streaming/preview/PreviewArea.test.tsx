/*
 * Checks in a real browser that the notice about a muted voice does not cover the slide buttons.
 * It builds a landscape scene with a selected slide show, renders the whole preview area in a
 * small window and compares the two rectangles.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { PreviewArea } from "#streaming/preview/PreviewArea.tsx";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore, StoreProvider } from "#streaming/state/rootStore.tsx";

// Vitest hoists this mock above the imports, so PreviewArea already gets the fixed words when it
// loads.
vi.mock("#streaming/state/streamWords.ts", () => ({ streamWords: () => ({ voice: "muted" }) }));

test("under a wide picture the word that nobody hears him leaves the slides' buttons free", async () => {
  fakeShell.answer(IpcChannel.GET_WINDOW_HANDLE, () => 1);
  await page.viewport(766, 550); // what a small screen leaves
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  streamSdk.setStreamSettings({ IsLandscape: true });
  const files = ["/1.png", "/2.png"].map((value) => ({ value }));
  const slides = addSource(streamSdk, SourceType.SLIDERSHOW, "幻灯片", { files, loop: true });
  // PreviewControls shows the slide buttons for the selected source, so without this there is
  // nothing to measure.
  slides.setSelected(true);
  const { getByRole } = await render(
    <Frame>
      <StoreProvider>
        <div style={{ display: "flex", height: 550 }}>
          <PreviewArea />
        </div>
      </StoreProvider>
    </Frame>,
  );
  const word = getByRole("alert");
  // The form starts as "tall" and changes after the first measurement; waiting for "row" keeps the
  // rectangles below from being read too early.
  await expect.element(word).toHaveAttribute("data-form", "row");
  const [end, begin] = [word, getByRole("button", { name: "上一张" })].map((each) =>
    each.element().getBoundingClientRect(),
  );
  expect(begin!.left).toBeGreaterThan(end!.right);
});
