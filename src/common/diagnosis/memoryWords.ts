import type { MemoryFigures } from "#common/config/seenSystem.ts";

const megabytes = (kilobytes: number) => (kilobytes / 1024).toFixed(1);

/** How the log tells of the machine's memory, in megabytes; `label` names who writes. */
export function memoryWords(label: string, memory: MemoryFigures): string[] {
  return [
    `[${label}]systemTotalMem`,
    megabytes(memory.total),
    "systemAvailableMem",
    megabytes(memory.free),
    "systemSwapTotalMem",
    megabytes(memory.swapTotal),
    "systemSwapFreeMem",
    megabytes(memory.swapFree),
  ];
}
