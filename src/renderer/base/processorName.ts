import { MachineChannel } from "#common/mainChannels.ts";
import { askMain } from "#renderer/base/mainProcess.ts";

/** The first processor's model, as the machine calls it. */
export const queryProcessorName = () => askMain(MachineChannel.PROCESSOR);
