import { setTimeout as sleep } from "node:timers/promises";

import { expect } from "vitest";

import { MachineChannel } from "#common/mainChannels.ts";
import { WindowType } from "#common/windowType.ts";
import { tell } from "#platform/system/leftovers.ts";
import { familyOf, listProcesses } from "#platform/system/processes.ts";

import { RESTARTS, test } from "../program.ts";

test(
  "a workbench that hangs is reported once, a machine that sleeps never",
  async ({ program }) => {
    await program.signIn();
    const reports = async () =>
      (await program.service("records", { kind: "usage" }))
        .map(({ content }) => content as { event?: string })
        .filter(({ event }) => event === "HeartbeatTimeout");
    await expect.poll(() => program.supportLog).toContain("[startListenProcess] streaming");

    const all = familyOf(program.process!.pid!, await listProcesses());
    for (const { pid } of all) tell(pid, "SIGSTOP");
    await sleep(15_000);
    for (const { pid } of all) tell(pid, "SIGCONT");
    await sleep(3000);
    expect(await reports()).toEqual([]);

    const host = await program.shellOf(await program.window(WindowType.STREAMING));
    const pid = await host.evaluate(
      (line, channel) => line.call(channel) as Promise<number>,
      MachineChannel.PAGE_PROCESS,
    );
    process.kill(pid, "SIGSTOP");
    const timeout = { event: "HeartbeatTimeout", process_name: "streaming" };
    await expect.poll(reports).toMatchObject([timeout]);
    await sleep(20_000); // by now the page has been replaced
    expect(await reports()).toMatchObject([timeout]);
  },
  RESTARTS,
);
