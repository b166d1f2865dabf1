/*
 * Draws UserGuide in a real browser and follows one host through a whole tour, then the single
 * guide, then a second visit. The steps share one page whose footer is added by a button, and the
 * stores carry what was seen from the first mount to the second, so the order of the actions
 * matters.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { localStore, userGuideStore } from "#renderer/base/stores.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import type { GuideConfig, GuideItem } from "#renderer/ui/guide/guideConfig.ts";

localStore.set("app-version", "7.21.2"); // read when the guide's module loads
/**
 * Imported dynamically because static imports are evaluated before the line above could set the
 * version.
 */
const { UserGuide } = await import("#renderer/ui/guide/UserGuide.tsx");

const step = (id: string, rest: Partial<GuideItem> = {}): GuideItem => ({
  dataAttributeId: id,
  type: "tour",
  tourConfig: { title: `关于${id}`, placement: "right" },
  ...rest,
});
/**
 * The steps are listed out of order on purpose of the check: by `order` they run panel, gone,
 * footer. Both sets hold for 7.21.2.
 */
const config: GuideConfig = {
  pageId: "streaming",
  tourGuides: [
    {
      minVersion: "7.0.0",
      data: [
        step("footer", { order: 3, isAsync: true }),
        step("panel", { order: 1 }),
        step("gone", { order: 2 }),
      ],
    },
  ],
  popoverGuides: [
    {
      minVersion: "7.0.0",
      data: [{ dataAttributeId: "panel", type: "popover", popoverConfig: { title: "新面板" } }],
    },
  ],
};

/** The footer comes when it is asked for. */
function Page() {
  const [hasFooter, setFooter] = useState(false);
  return (
    <Frame>
      <div data-guide-target="panel" style={{ width: 100, height: 60 }} />
      <button onClick={() => setFooter(true)}>more</button>
      {hasFooter && <div data-guide-target="footer" style={{ width: 100, height: 60 }} />}
      <UserGuide pageId="streaming" guideConfig={config} showTourGuide />
    </Frame>
  );
}
const text = (words: string) => page.getByText(words, { exact: true });

test("a tour leads from element to element, waits for a late one, and comes once", async () => {
  const first = await render(<Page />);
  await expect.element(text("关于panel")).toBeVisible();
  await expect.element(text("新面板")).not.toBeInTheDocument(); // the tour goes first
  // the second step's element does not exist, the third's comes while it is waited for
  const bringFooter = async () => {
    await expect.element(text("关于panel")).not.toBeInTheDocument();
    document.querySelector<HTMLElement>("button")!.click();
  };
  // Both must run together. "gone" is not marked as late and is passed over at once; then the
  // footer has 2000 ms to appear, so the button has to be pressed while the click's effects
  // unfold.
  await Promise.all([bringFooter(), text("下一步 1/3").click()]);
  await expect.element(text("关于footer")).toBeVisible();
  // Footer is the third of three, and the last step offers no skipping.
  await expect.element(text("跳过")).not.toBeInTheDocument();
  await text("完成").click();
  expect(userGuideStore.get("userGuideSetting")).toEqual({ hasTourGuideFinished: true });

  await expect.element(text("新面板")).toBeVisible(); // now the single guides
  await page.getByRole("button", { name: "关闭" }).click();
  await first.unmount();
  await render(<Page />);
  // Absence would be confirmed at once, before a guide had time to appear; the pause gives it that
  // time.
  await new Promise((done) => setTimeout(done, 300));
  await expect.element(text("新面板")).not.toBeInTheDocument();
  await expect.element(text("关于panel")).not.toBeInTheDocument();
});
