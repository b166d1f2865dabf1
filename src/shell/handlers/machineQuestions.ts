import { MachineChannel } from "#common/mainChannels.ts";
import { deviceToken } from "#platform/system/deviceToken.ts";
import {
  hardwareAddress,
  processorName,
  readMemory,
  systemName,
} from "#platform/system/machine.ts";
import { listProcesses } from "#platform/system/processes.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";

/** The pages' questions about the machine. */
export const machineAnswers = {
  [MachineChannel.MEMORY]: readMemory,
  [MachineChannel.PROCESSOR]: processorName,
  [MachineChannel.FACTS]: () => ({ hardwareAddress: hardwareAddress(), system: systemName() }),
  [MachineChannel.PAGE_PROCESS]: (_, { window }) => window?.processId(),
  async [MachineChannel.PAGE_USE](_, { window }) {
    const pid = await window?.processId();
    const found = (await listProcesses()).find((each) => each.pid === pid);
    if (!window || !found) return undefined;
    const { embedderHeapUsedSize, ...scripts } = await window.heap();
    return { cpu: found.cpu, memory: found.memory, scripts, document: { embedderHeapUsedSize } };
  },
  async [MachineChannel.DOCUMENT_MEMORY](_, { window }) {
    if (!window) return undefined;
    const { embedderHeapUsedSize: elements, backingStorageSize } = await window.heap();
    return { elements, total: elements + backingStorageSize };
  },
  [MachineChannel.SECURITY_TOKEN]() {
    const token = deviceToken();
    return { ret: token !== undefined, token: token ?? "" };
  },
} satisfies MainAnswers;
