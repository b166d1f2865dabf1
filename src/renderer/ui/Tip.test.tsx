import { Select } from "@mantine/core";
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { Frame } from "#renderer/ui/Frame.tsx";
import { Tip } from "#renderer/ui/Tip.tsx";

test("the name of a control gives way to what it opens", async () => {
  await render(
    <Frame>
      <div style={{ paddingTop: 100 }}>
        <Tip label="字号" openDelay={0}>
          <Select aria-label="字号" data={["12", "14"]} />
        </Tip>
      </div>
    </Frame>,
  );
  const field = page.getByRole("combobox", { name: "字号" });
  const tip = page.getByRole("tooltip");
  await field.hover();
  await expect.element(tip).toBeVisible();
  await field.click();
  await expect.element(page.getByRole("option", { name: "12" })).toBeVisible();
  await expect.element(tip).not.toBeInTheDocument();
});
