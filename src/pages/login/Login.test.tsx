import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { acceptLogin } from "#gateway/client/acceptLogin.ts";
import { findUser, LoginProblem } from "#gateway/client/confirmLogin.ts";
import { Login } from "#pages/login/Login.tsx";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { localStore } from "#renderer/base/stores.ts";
import { Frame } from "#renderer/ui/Frame.tsx";

vi.mock("#gateway/client/confirmLogin.ts", { spy: true });

test.each([
  ["a machine without memory for a live is told of once, and the login goes on", false],
  ["who signs in again while he is live stays live after that", true],
])("%s", async (_, isOnAir) => {
  const status = isOnAir ? StreamingState.STREAMING_STARTED : StreamingState.STREAMING_STOPPED;
  localStore.set(StoreKey.CURRENT_STREAMING_STATUS, status);
  fakeShell.posted.length = 0;
  const megabytes = { free: 500.1, swapFree: 8000 };
  const asked = vi.fn(() => ({ free: megabytes.free * 1024, swapFree: megabytes.swapFree * 1024 }));
  fakeShell.answer(MachineChannel.MEMORY, asked);
  fakeShell.answer(MachineChannel.SECURITY_TOKEN, () => ({ ret: true, token: "device" }));
  fakeShell.answer("desktop:guest-open", () => undefined);
  const page = await render(<Login />, { wrapper: Frame });
  fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, { pageData: { displayType: "card" } });

  await expect.poll(() => asked.mock.calls.length).toBeGreaterThan(1);
  await expect.element(page.getByText("内存耗尽警告")).not.toBeInTheDocument();
  megabytes.free = 500;
  await expect.element(page.getByText("内存耗尽警告")).toBeVisible();
  const frame = document.querySelector("#login-id")!.getBoundingClientRect();
  const under = document.elementFromPoint(frame.x + 20, frame.y + frame.height - 20);
  expect(under?.id).toBe("login-id");

  await page.getByRole("dialog").getByRole("button").click();
  await expect.element(page.getByText("内存耗尽警告")).not.toBeInTheDocument();
  const exits = fakeShell.posted.filter(([channel]) => channel === IpcChannel.APP_EXIT);
  expect(exits).toHaveLength(isOnAir ? 0 : 1);
});

test("who was sent here because there was no network is back in the workbench with it", async () => {
  fakeShell.posted.length = 0;
  fakeShell.answer(MachineChannel.SECURITY_TOKEN, () => ({ ret: true, token: "device" }));
  fakeShell.answer("desktop:guest-open", () => undefined);
  const asked = vi.mocked(findUser).mockResolvedValueOnce({ problem: LoginProblem.API_FAIL });
  asked.mockResolvedValue({ user: { userNumId: "7", nick: "" } });
  const page = await render(<Login />, { wrapper: Frame });
  fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, { pageData: {} });
  for (const tries of [1, 2]) {
    const guest = await vi.waitUntil(
      () => document.querySelector<HTMLElement>("#login-id")?.dataset["guest"],
      { timeout: 50_000 },
    );
    fakeShell.deliver("desktop:guest", guest, "loadFailed", "", "unreachable");
    await expect.element(page.getByLabelText("登录")).not.toBeInTheDocument();
    await expect.poll(() => asked.mock.calls.length).toBe(tries);
  }
  await expect
    .poll(() => fakeShell.posted.map(([channel]) => channel))
    .toContain(IpcChannel.LOGIN_SUCCESS);
});

test("who was here last is known after he has signed out, so that his own choices stay his", () => {
  acceptLogin({ userNumId: "7", nick: "" });
  acceptLogin({ userNumId: "7", nick: "" }); // the workbench, as it starts
  for (const userNumId of ["7", "8"]) {
    localStore.delete(StoreKey.LOGIN_ID);
    acceptLogin({ userNumId, nick: "" });
    expect(localStore.get(StoreKey.LOGIN_LAST_ID)).toBe("7");
  }
});
