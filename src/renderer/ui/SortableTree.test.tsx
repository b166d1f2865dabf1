import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { DropPosition } from "#common/sceneEditing.ts";
import { SortableTree } from "#renderer/ui/SortableTree.tsx";

const row = (id: string) => page.getByText(id, { exact: true });

test("a row is dragged to another place, a group's rows too; a press drags nothing", async () => {
  const onDrop = vi.fn();
  const onPress = vi.fn();
  const rows = [{ id: "text" }, { id: "group", children: [{ id: "inside" }] }, { id: "camera" }];
  await render(
    <SortableTree rows={rows} openIds={["group"]} onDrop={onDrop}>
      {({ id }) => (
        <div style={{ height: 36 }}>
          <span>{id}</span>
          <button onClick={onPress}>hide {id}</button>
        </div>
      )}
    </SortableTree>,
  );
  await page.getByText("hide text").click();
  expect(onPress).toHaveBeenCalledOnce();
  expect(onDrop).not.toHaveBeenCalled();

  await row("inside").dropTo(row("text"), { targetPosition: { x: 5, y: 5 } });
  await row("text").dropTo(row("camera"), { targetPosition: { x: 5, y: 30 } });
  expect(onDrop.mock.calls).toEqual([
    ["inside", { overId: "text", position: DropPosition.TOP }],
    ["text", { overId: "camera", position: DropPosition.BOTTOM }],
  ]);
});
