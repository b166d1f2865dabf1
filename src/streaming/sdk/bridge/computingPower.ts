import { diceCoefficient } from "dice-coefficient";
import { maxBy } from "lodash-es";

/** How strong processors and graphics adapters are, by the names that a service knows. */
export interface KnownPower {
  readonly name: string;
  readonly power: number;
}

/** From a level's name to the powers that belong to it, both ends included. */
export type PowerLevels = Readonly<
  Record<string, { readonly min_power: number | string; readonly max_power: number | string }>
>;

export interface RatedDevice extends KnownPower {
  readonly powerLevel: string;
}

/** Stands for a device that the service does not know. */
const UNKNOWN = -1;

/** What the service knows. */
export interface KnownPowers {
  readonly cpu: readonly KnownPower[];
  readonly gpu: readonly KnownPower[];
}

/**
 * The known device whose name is most like this one's, words that say nothing left out. There always
 * is one, unless there is no name or nothing is known.
 */
export function getBestMatchComputingPowerInfo(
  name: string,
  known: readonly KnownPower[],
  emptyWords: readonly string[],
): KnownPower | undefined {
  if (!name || known.length === 0) return undefined;
  const plain = emptyWords
    .filter((word) => word !== "")
    .reduce((rest, word) => rest.replaceAll(word, ""), name)
    .trim();
  return maxBy(known, (device) => diceCoefficient(plain, device.name));
}

/** The last of the levels that the power belongs to; empty for none. */
export function getPowerLevel(levels: PowerLevels | undefined, power: number): string {
  const fitting = Object.entries(levels ?? {}).filter(
    ([, { min_power, max_power }]) => Number(min_power) <= power && power <= Number(max_power),
  );
  return fitting.at(-1)?.[0] ?? "";
}

export function rated(
  name: string,
  match: KnownPower | undefined,
  levels: PowerLevels | undefined,
): RatedDevice {
  const power = match?.power ?? UNKNOWN;
  return { name, power, powerLevel: getPowerLevel(levels, power) };
}

/** The levels as numbers, by which rules compare machines. */
export interface DevicePowers {
  readonly cpuLevel: number;
  readonly gpu: readonly { readonly name: string; readonly gpuLevel: number }[];
}

/** Nothing for a processor that no level is known of. */
export function devicePowersOf(machine: {
  readonly CPU: RatedDevice;
  readonly GPU: readonly RatedDevice[];
}): DevicePowers | undefined {
  const cpuLevel = levelNumber(machine.CPU);
  if (cpuLevel === 0) return undefined;
  const gpu = machine.GPU.map((device) => ({ name: device.name, gpuLevel: levelNumber(device) }));
  return { cpuLevel, gpu };
}

/** Of "3" as of "C3"; 0 for none. */
function levelNumber({ powerLevel }: RatedDevice): number {
  return Number(/\d+/.exec(powerLevel)?.[0] ?? 0);
}
