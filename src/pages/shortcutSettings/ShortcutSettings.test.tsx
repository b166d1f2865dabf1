import Mousetrap from "mousetrap";
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { page, userEvent } from "vitest/browser";

import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { shortcutOf } from "#pages/shortcutSettings/keyNames.ts";
import { ShortcutSettings } from "#pages/shortcutSettings/ShortcutSettings.tsx";
import { localStore, shortcutStore } from "#renderer/base/stores.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { seeToast } from "#renderer/ui/testToast.ts";

/** As the browser tells it: a held key is among its own modifiers, and a sign comes with a "keypress". */
function press(keyCode: number, shiftKey: boolean): string | undefined {
  const own = { 16: "shiftKey", 17: "ctrlKey", 18: "altKey", 91: "metaKey", 93: "metaKey" }[
    keyCode
  ];
  const key = keyCode >= 112 && keyCode <= 130 ? `F${keyCode - 111}` : "";
  const pressed = { keyCode, which: keyCode, shiftKey, key, bubbles: true };
  const event = new KeyboardEvent("keydown", { ...pressed, ...(own && { [own]: true }) });
  const text = shortcutOf(event);
  if (!text) return undefined;
  let isHeard = false;
  const keys = new Mousetrap();
  keys.bind(text, () => {
    isHeard = true;
  });
  document.body.dispatchEvent(event);
  const sign = text === "plus" ? "+" : text;
  const charCode = sign.length === 1 ? sign.codePointAt(0)! : 0;
  if (charCode)
    document.body.dispatchEvent(
      new KeyboardEvent("keypress", { charCode, keyCode: charCode, bubbles: true }),
    );
  keys.reset();
  return isHeard ? undefined : text;
}

test("every key that the window names is one that the workbench can bind", () => {
  const codes = Array.from({ length: 215 }, (_, index) => index + 8).filter((code) => code !== 224);
  const unheard = codes.flatMap((code) => [press(code, false), press(code, true)]);
  expect(unheard.filter(Boolean)).toEqual([]);
});

const field = (name: string) => page.getByRole("textbox", { name, exact: true });
const stored = () => shortcutStore.get(StoreKey.CUSTOM_SHORTCUTS);

test("a key is bound when it is let go, a taken one is refused, the default comes back", async () => {
  await page.viewport(450, 360);
  await render(
    <Frame>
      <ShortcutSettings />
    </Frame>,
  );
  await field("删除元素").click();
  await seeToast("不能重复设置相同快捷键", userEvent.keyboard("{Control>}t{/Control}"));
  expect(stored()).toBeUndefined();

  await userEvent.keyboard("{Control>}{Alt>}k{/Control}{/Alt}");
  await expect.element(field("删除元素")).toHaveValue("alt+k");
  expect(stored()).toEqual({ deleteSource: "alt+k" });
  await expect.element(page.getByRole("button", { name: "立即重启" })).toBeVisible();
  await page.screenshot({ path: "../../../test-results/pages/shortcuts.png" });
  localStore.set(StoreKey.CURRENT_STREAMING_STATUS, StreamingState.STREAMING_STARTED);
  const restart = page.getByRole("button", { name: "立即重启" });
  await seeToast("请先结束推流，再关闭页面", restart.click());

  const restore = page.getByRole("button", { name: "恢复默认快捷键" });
  await field("添加元素").click();
  await userEvent.keyboard("{Delete}");
  await expect.element(field("添加元素")).toHaveValue("del");
  await restore.nth(1).click(); // its default is another's by now
  expect(stored()).toEqual({ deleteSource: "alt+k", createSource: "del" });
  await restore.nth(9).click();
  await restore.nth(1).click();
  expect(stored()).toEqual({});
});
