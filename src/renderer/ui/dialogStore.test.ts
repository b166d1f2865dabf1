import { expect, test } from "vitest";

import { DialogStore } from "#renderer/ui/dialogStore.ts";

test("the highest rank is shown first, equals in their turn, and each gets its own answer", async () => {
  const store = new DialogStore();
  const shown = () => store.confirmData?.content;
  const answers = [
    store.doConfirm({ content: "first" }),
    store.doConfirm({ content: "second" }),
    store.doConfirm({ content: "urgent", order: 2 }),
  ];
  expect(shown()).toBe("urgent");
  store.hideConfirm("cancel");
  expect(shown()).toBe("first");
  store.hideConfirm("confirm");
  expect(shown()).toBe("second");
  store.hideConfirm("close");
  expect(store.hasConfirm()).toBe(false);
  expect(await Promise.all(answers)).toEqual(["confirm", "close", "cancel"]);
});

test("a question that has become needless is withdrawn, also while it waits", async () => {
  const store = new DialogStore();
  void store.doConfirm({ content: "first" });
  const needless = store.doConfirm({ content: "needless", timestamp: 7 });
  store.hideConfirm("close", 7);
  store.hideConfirm("close", 7);
  expect(await needless).toBe("close");
  expect(store.confirmData?.content).toBe("first");
});

test("a dialog that may be replaced is closed by the next", async () => {
  const store = new DialogStore();
  const replaced = store.doConfirm({ content: "old", canOverride: true });
  void store.doConfirm({ content: "new" });
  expect(await replaced).toBe("close");
  expect(store.confirmData?.content).toBe("new");
});
