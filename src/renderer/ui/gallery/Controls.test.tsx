import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { Controls } from "#renderer/ui/gallery/Controls.tsx";

test.each([
  [860, 620],
  [1920, 1080],
])("at %i x %i nothing sticks out of its place", async (width, height) => {
  vi.spyOn(liveRoomApi, "listConversationIds").mockResolvedValue({});
  await page.viewport(width, height);
  await render(
    <Frame>
      <Controls />
    </Frame>,
  );
  await document.fonts.ready;
  const main = document.querySelector("main")!;
  expect(main.scrollWidth).toBe(main.clientWidth);
  main.style.height = "auto";
  await page.viewport(width, main.scrollHeight + 20);
  await page.screenshot({ path: `../../../test-results/pages/controls-${width}.png` });
});
