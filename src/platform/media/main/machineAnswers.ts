import { listFonts } from "#platform/media/main/fonts.ts";
import type { Answers } from "#platform/media/main/operations.ts";
import { separateSound } from "#platform/media/main/separateSound.ts";
import { graphicsAdapters, processorName } from "#platform/system/machine.ts";
import { listOtherPrograms } from "#platform/system/processes.ts";
import { openSystemSetting } from "#platform/system/systemSettings.ts";
import { openTaskManager } from "#platform/system/taskManager.ts";

/** What pages ask of the machine, whatever the programme is. */
export const machineAnswers = (
  recordingsFolder: string,
): Answers<
  | "adapters"
  | "processesByMemory"
  | "openTaskManager"
  | "fonts"
  | "openSystemSetting"
  | "separateSound"
> => ({
  async adapters() {
    const found = await graphicsAdapters();
    // where there is none, the processor draws
    const names = found.length > 0 ? found : [processorName()];
    return names.map((adapterName, adapterIndex) => ({
      adapterName,
      adapterType: 1,
      adapterIndex,
    }));
  },
  async processesByMemory(count) {
    const programs = await listOtherPrograms();
    return programs
      .toSorted((one, other) => other.memory - one.memory)
      .slice(0, count)
      .map(({ pid, command, memory, virtualMemory }) => {
        const exePath = command.split(" ")[0] ?? "";
        const name = exePath.split("/").at(-1) ?? "";
        return {
          pid,
          name,
          exePath,
          physicsMBs: megabytes(memory),
          virtualMBs: megabytes(virtualMemory),
        };
      });
  },
  openTaskManager,
  fonts: listFonts,
  openSystemSetting: (setting) => openSystemSetting(setting, recordingsFolder),
  separateSound,
});

const megabytes = (kilobytes: number) => Math.round(kilobytes / 1024);
