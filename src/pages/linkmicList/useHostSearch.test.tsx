import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { useHostSearch } from "#pages/linkmicList/useHostSearch.tsx";
import { Frame } from "#renderer/ui/Frame.tsx";

const Search = () => useHostSearch(false)[0];

test("nobody is searched for by letters that are still being composed", async () => {
  const find = vi.spyOn(linkmicApi, "getSpecificUser").mockResolvedValue({ result: [] });
  await render(<Search />, { wrapper: Frame });
  const field = page.getByLabelText("搜索主播").element() as HTMLInputElement;
  /** As the browser tells of it while an input method is at work. */
  const compose = (text: string) => {
    field.setRangeText(text, 0, field.value.length, "end");
    field.dispatchEvent(new InputEvent("input", { bubbles: true, isComposing: true }));
  };
  compose("ahe");
  await new Promise((resolve) => {
    setTimeout(resolve, 1500); // longer than the pause after which a search begins
  });
  expect(find).not.toHaveBeenCalled();
  compose("阿禾");
  field.dispatchEvent(new CompositionEvent("compositionend", { bubbles: true, data: "阿禾" }));
  await expect.poll(() => find.mock.calls, { timeout: 10_000 }).toEqual([[{ userNick: "阿禾" }]]);
});
