import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { MachineChannel } from "#common/windows/machineChannel.ts";
import { Login } from "#pages/login/Login.tsx";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { Frame } from "#renderer/ui/Frame.tsx";

test("a machine without memory for a live is told of once, and the login goes on", async () => {
  const megabytes = { free: 500.1, swapFree: 8000 };
  const asked = vi.fn(() => ({ free: megabytes.free * 1024, swapFree: megabytes.swapFree * 1024 }));
  fakeShell.answer(MachineChannel.MEMORY, asked);
  fakeShell.answer(MachineChannel.SECURITY_TOKEN, () => ({ ret: true, token: "device" }));
  fakeShell.answer("desktop:guest-open", () => undefined);
  const page = await render(<Login />, { wrapper: Frame });
  fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, { pageData: { displayType: "card" } });

  await vi.waitUntil(() => asked.mock.calls.length > 1, { timeout: 5000 });
  await expect.element(page.getByText("内存耗尽警告")).not.toBeInTheDocument();
  megabytes.free = 500;
  await expect.element(page.getByText("内存耗尽警告"), { timeout: 3000 }).toBeVisible();
  const frame = document.querySelector("#login-id")!.getBoundingClientRect();
  const under = document.elementFromPoint(frame.x + 20, frame.y + frame.height - 20);
  expect(under?.id).toBe("login-id");

  await page.getByRole("dialog").getByRole("button").click();
  expect(fakeShell.posted).toContainEqual([IpcChannel.APP_EXIT, {}]);
});
