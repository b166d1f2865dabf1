import { MachineChannel } from "#common/mainChannels.ts";
import { shell } from "#platform/desktop/page/shell.ts";

/** The first processor's model, as the machine calls it. */
export const queryProcessorName = () => shell.call(MachineChannel.PROCESSOR) as Promise<string>;
