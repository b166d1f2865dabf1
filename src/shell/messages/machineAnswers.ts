/*
 * Binds each question of the pages to the platform function that knows the answer. The two about
 * the page itself start from the window that asks and go by its process id.
 */
import {
  MachineChannel,
  type PageUse,
  type MachineFacts,
  type SecurityToken,
} from "#common/mainChannels.ts";
import type { Messages } from "#platform/desktop/main/contract.ts";
import { deviceToken } from "#platform/system/deviceToken.ts";
import {
  hardwareAddress,
  processorName,
  readMemory,
  systemName,
} from "#platform/system/machine.ts";
import { listProcesses } from "#platform/system/processes.ts";

/** Answers the pages' questions about the machine. */
export function answerMachineQuestions(messages: Messages): void {
  messages.handle(MachineChannel.MEMORY, readMemory);
  messages.handle(MachineChannel.PROCESSOR, processorName);
  messages.handle(MachineChannel.FACTS, (): MachineFacts => ({
    hardwareAddress: hardwareAddress(),
    system: systemName(),
  }));
  messages.handle(MachineChannel.PAGE_PROCESS, ({ window }) => window?.processId());
  // Without a window the pid is undefined, no process matches and the answer is undefined. Of the
  // process found, just its two usage figures go to the page.
  messages.handle(MachineChannel.PAGE_USE, async ({ window }): Promise<PageUse | undefined> => {
    const pid = await window?.processId();
    const found = (await listProcesses()).find((each) => each.pid === pid);
    return found && { cpu: found.cpu, memory: found.memory };
  });
  messages.handle(MachineChannel.SECURITY_TOKEN, (): SecurityToken => {
    const token = deviceToken();
    // Without a token the page gets an empty string, so it has to look at `ret` first.
    return { ret: token !== undefined, token: token ?? "" };
  });
}
