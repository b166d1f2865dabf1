import { MachineChannel } from "#common/windows/machineChannel.ts";
import { host } from "#platform/desktop/page/host.ts";

/** The first processor's model, as the machine calls it. */
export const queryProcessorName = () => host.call(MachineChannel.PROCESSOR) as Promise<string>;
