import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { DialogModal } from "#streaming/live/DialogModal.tsx";
import { rootStore, StoreProvider } from "#streaming/state/rootStore.tsx";

test("a card that comes right after an answered one stays until the host has read it", async () => {
  vi.spyOn(liveRoomApi, "remindErrorCorrection").mockResolvedValue({});
  const page = await render(
    <Frame>
      <StoreProvider>
        <DialogModal />
      </StoreProvider>
    </Frame>,
  );
  const { dialog } = rootStore();
  dialog.showAnchorCorrection({ traceId: "1", speakContent: "第一段", requireTime: 60 });
  const showNext = async () => {
    await expect.element(page.getByRole("button", { name: "重读" })).toBeDisabled(); // answered
    dialog.showAnchorCorrection({ traceId: "2", speakContent: "第二段", requireTime: 60 });
  };
  await Promise.all([showNext(), page.getByRole("button", { name: "提交" }).click()]);
  await new Promise((done) => setTimeout(done, 2100)); // the first one would have gone by now
  await expect.element(page.getByText("第二段")).toBeVisible();
});
