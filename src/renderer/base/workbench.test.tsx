import { expect, onTestFinished, test } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { text, type WindowContract } from "#windows/contract.ts";

const editor = workbenchOf({
  type: WindowType.FILTER_EDIT,
  says: { change: { look: text } },
  shows: { looks: { look: text } },
} as const satisfies WindowContract);

const hear = (message: object) => fakeShell.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, message);
/** How many messages the workbench was sent with its last one; it says so when it tells something. */
const said = () => (fakeShell.posted.at(-1)![1] as { said: number }).said;

test("a window asks for what it shows, again when the workbench has come back, and is not pushed back", async () => {
  fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, {
    pageData: { sourceId: "s" },
    webContentId: 7,
  });
  const looks: string[] = [];
  onTestFinished(editor.on({ looks: ({ look }) => void looks.push(look) }));
  const arrival = {
    event: IpcChannel.EVENT_CHILD_WINDOW_MOUNTED,
    payload: { pageName: WindowType.FILTER_EDIT, events: ["looks"], pageData: { sourceId: "s" } },
  };
  await expect.poll(() => fakeShell.posted.at(-1)?.[1]).toMatchObject(arrival);
  fakeShell.posted.length = 0;
  hear({ event: IpcChannel.EVENT_CHILD_WINDOW_MOUNTED });
  await expect.poll(() => fakeShell.posted.at(-1)?.[1]).toMatchObject(arrival);

  const tell = (look: string, heard: number) => hear({ event: "looks", payload: { look }, heard });
  tell("warm", said());
  editor.say("change", { look: "cold" });
  tell("warm", said() - 1);
  tell("cold", said());
  expect(looks).toEqual(["warm", "cold"]);
});
