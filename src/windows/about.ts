import { WindowType } from "#common/windowType.ts";
import { number, text, type WindowContract } from "#windows/contract.ts";

/** Which program on which machine. */
export const about = {
  type: WindowType.ABOUT,
  /** Main knows the machine. */
  opened: { cpuName: text, totalMemory: number, architecture: text },
} as const satisfies WindowContract;
