import { Select } from "@mantine/core";
import { beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page, userEvent } from "vitest/browser";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { localStore } from "#renderer/base/stores.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { CommonModalHeader } from "#renderer/ui/CommonModalHeader.tsx";
import { Frame } from "#renderer/ui/Frame.tsx";
import { getMessageInfoList } from "#renderer/ui/unreadMessages.ts";

beforeEach(() => {
  fakeShell.posted.length = 0;
});
const messages = (nonReadNumber: number) =>
  Promise.resolve({ result: [{ body: { typeData: { sessionData: { nonReadNumber } } } }] });
const sent = (channel: string) => fakeShell.posted.filter((message) => message[0] === channel);

test("a tool window closes at once, or only when its page agrees", async () => {
  const answers = [false, true];
  await render(
    <Frame>
      <CommonModalHeader title="摄像头设置" onClose={() => answers.shift()!} />
    </Frame>,
  );
  const close = page.getByRole("button", { name: "关闭" });
  await close.click();
  expect(sent(IpcChannel.CLOSE_WINDOW)).toEqual([]);
  await close.click();
  expect(sent(IpcChannel.CLOSE_WINDOW)).toEqual([[IpcChannel.CLOSE_WINDOW, {}]]);
});

test("Escape closes an open list first, and then the window", async () => {
  await render(
    <Frame>
      <CommonModalHeader title="摄像头设置" />
      <Select aria-label="设备" data={["一", "二"]} />
    </Frame>,
  );
  await page.getByRole("combobox", { name: "设备" }).click();
  await expect.element(page.getByRole("option", { name: "一" })).toBeVisible();
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("option", { name: "一" })).not.toBeInTheDocument();
  expect(sent(IpcChannel.CLOSE_WINDOW)).toEqual([]);
  await userEvent.keyboard("{Escape}");
  expect(sent(IpcChannel.CLOSE_WINDOW)).toHaveLength(1);
});

test("the title bar follows its window and tells of unread messages", async () => {
  localStore.set(StoreKey.LOGIN_ID, "7");
  const unread = vi.spyOn(liveRoomApi, "listConversationIds");
  unread.mockImplementation(() => messages(12_345));
  await render(
    <Frame>
      <CommonHeader type={WindowType.SETTLE} />
    </Frame>,
  );
  await expect.element(page.getByText("1.2w")).toBeVisible();
  unread.mockImplementation(() => messages(0));
  await getMessageInfoList();
  await expect.element(page.getByText("1.2w")).not.toBeInTheDocument();

  fakeShell.deliver(IpcChannel.MESSAGE_FROM_WINDOW, { event: WindowEvent.EVENT_WINDOW_MAXIMIZE });
  await expect.element(page.getByRole("button", { name: "还原" })).toBeVisible();
  await expect.element(page.getByText("场次管理")).not.toBeInTheDocument();
  expect(document.querySelector("#titlebar-more button")).not.toBeNull();
  await page.getByRole("button", { name: "关闭" }).click();
  expect(sent(IpcChannel.CLOSE_WINDOW)).toEqual([
    [IpcChannel.CLOSE_WINDOW, { type: WindowType.STREAMING, args: undefined }],
  ]);
});
