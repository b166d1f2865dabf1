import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { Frame } from "#renderer/ui/Frame.tsx";
import { toast } from "#renderer/ui/toast.tsx";

const seen = (words: string) => page.getByText(words);

test("a notice that others cover lives no longer, and news on a matter replaces all that was said on it", async () => {
  await render(<Frame>.</Frame>);
  toast.error("推流异常", { key: "finding", about: "push", seconds: 60 });
  toast.error("网络错误", { key: "line", about: "push", seconds: 60 });
  await expect.element(seen("推流异常")).not.toBeInTheDocument();

  toast.info("已复制场景", { seconds: 1 });
  toast.warning("其他", { seconds: 0 });
  await expect.element(seen("已复制场景")).toBeInTheDocument();
  await expect.element(seen("已复制场景")).not.toBeInTheDocument(); // beneath the other one

  toast.success("推流已恢复", { about: "push" });
  await expect.element(seen("网络错误")).not.toBeInTheDocument();
  await expect.element(seen("推流已恢复")).toBeVisible();
  toast.close("push");
  await expect.element(seen("推流已恢复")).not.toBeInTheDocument();
  await expect.element(seen("其他")).toBeVisible();
});
