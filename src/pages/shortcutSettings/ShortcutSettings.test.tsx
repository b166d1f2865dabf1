import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { page, userEvent } from "vitest/browser";

import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { ShortcutSettings } from "#pages/shortcutSettings/ShortcutSettings.tsx";
import { localStore, shortcutStore } from "#renderer/base/stores.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { seeToast } from "#renderer/ui/testToast.ts";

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
