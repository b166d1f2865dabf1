/*
 * Binds a key in the shortcut window, restarts the program and presses it in the workbench, where
 * it must open the mixer.
 */
import { WindowType } from "#common/windowType.ts";

import { RESTARTS, test } from "./program.ts";
import { signedIn, soon } from "./workbenchHost.ts";

test(
  "a key that the host has bound acts after the next start",
  { timeout: RESTARTS },
  async ({ program }) => {
    const page = await signedIn(program);
    await page.getByRole("button", { name: "更多" }).first().click();
    await page.getByRole("menuitem", { name: "快捷键" }).click();
    const keys = await program.window(WindowType.SHORTCUT_SETTING, soon.timeout);
    await keys.getByRole("textbox", { name: "打开混音器" }).focus(soon);
    await keys.keyboard.press("Control+m");
    // Shows that the binding was taken; ending the program sooner could lose it.
    await keys.getByText("重启后生效", { exact: true }).waitFor(soon);
    await program.end();
    await program.start();
    const again = await program.window(WindowType.STREAMING, soon.timeout);
    // The key is pressed only once the workbench is drawn.
    await again.getByRole("button", { name: "混音器" }).waitFor(soon);
    await again.keyboard.press("Control+m");
    await program.window(WindowType.VOLCONTROL_DETAIL, soon.timeout);
  },
);
