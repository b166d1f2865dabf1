/*
 * Renders the history list in a browser and follows a deletion whose next request fails, then the
 * retry. An array inside the test answers the list and delete calls.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { textMaterialApi } from "#gateway/client/api/textMaterialApi.ts";
import { TextHistory } from "#pages/sourceEdit/text/TextHistory.tsx";
import { Frame } from "#renderer/ui/Frame.tsx";

test("a text that moved up when another was deleted is there after a failed answer too", async () => {
  // With 20 texts to a page, 41 make pages of 20, 20 and 1, so more remain after the first.
  let kept = Array.from({ length: 41 }, (_, index) => `${index + 1}`);
  let isDown = false;
  vi.spyOn(textMaterialApi, "listTextMaterials").mockImplementation(
    async ({ pageNum, pageSize }) => {
      if (isDown) throw new Error("no answer");
      const list = kept.slice((pageNum - 1) * pageSize, pageNum * pageSize);
      const texts = list.map((id) => ({ id, content: `第${id}段`, extendVal: "{}" }));
      return { list: texts, currentPage: pageNum, totalNum: kept.length };
    },
  );
  vi.spyOn(textMaterialApi, "deleteTextMaterial").mockImplementation(async ({ id }) => {
    // Text 21 now moves from the first place of page 2 to the last of page 1. Going on with page 2
    // would skip it.
    kept = kept.filter((one) => one !== id);
    isDown = true;
    return { id };
  });
  const page = await render(
    <Frame>
      <TextHistory />
    </Frame>,
  );
  await page.getByRole("button", { name: "删除" }).first().click();
  // The 19 texts left stay listed, so this is the button below them, found by part of its name.
  const retry = page.getByRole("button", { name: "重试" });
  await expect.element(retry).toBeVisible();
  isDown = false;
  await retry.click();
  await expect.element(page.getByText("第21段")).toBeVisible();
});
