import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { Fetched, GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
import { Fetching } from "#renderer/ui/fetching.ts";
import { Frame } from "#renderer/ui/Frame.tsx";

test("what fails can be tried again; a late answer to an early question changes nothing", async () => {
  const answers: { resolve(list: readonly string[]): void; reject(error: Error): void }[] = [];
  const names = new Fetching(
    "names",
    () =>
      new Promise<readonly string[]>((resolve, reject) => {
        answers.push({ resolve, reject });
      }),
  );
  void names.load();
  await render(
    <Frame>
      <Fetched
        from={names}
        ghosts={
          <Ghosts count={3}>
            <GhostBlock height={20} />
          </Ghosts>
        }
        empty="nobody"
      >
        {(list) => list.join()}
      </Fetched>
    </Frame>,
  );
  const ghosts = page.getByRole("status", { name: "加载中" });
  await expect.element(ghosts).toBeVisible();
  answers[0]!.reject(new Error("no line"));
  await page.getByRole("button", { name: "重试" }).click();
  await expect.element(ghosts).toBeVisible();
  void names.load();
  answers[2]!.resolve(["new"]);
  await expect.element(page.getByText("new")).toBeVisible();
  answers[1]!.resolve([]);
  void names.refresh();
  answers[3]!.reject(new Error("no line"));
  await expect.element(page.getByText("加载失败，请稍后重试")).toBeVisible(); // told, and the old still stands
  await expect.element(page.getByText("new")).toBeVisible();
  void names.load();
  answers[4]!.resolve([]);
  await expect.element(page.getByText("nobody")).toBeVisible();
});
