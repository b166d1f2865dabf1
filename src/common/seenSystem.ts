/**
 * The operating system as the program's own feature rules see it, in every process. They know
 * Windows releases only and would switch features off for anything else. What the machine really
 * is, is asked of platform/system.
 */
export const seenSystem = {
  platform: "win32",
  release: "10.0.19045",
} as const;

/** Kilobytes, with the meaning that Windows gives these figures. */
export interface MemoryFigures {
  total: number;
  /** What programs can still have, caches included. */
  free: number;
  swapTotal: number;
  /** What can still be promised to programs: free memory and free swap together. */
  swapFree: number;
}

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
