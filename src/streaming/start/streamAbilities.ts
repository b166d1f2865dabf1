import { holdsId, holdsPartOf, isWithin, type Range } from "#common/remoteLists.ts";

/** What is known of the host and his machine when his stream is set up. */
export interface StreamingMachine {
  userId: string;
  mainUserId: string;
  anchorLevel: string;
  deviceId: string;
  cpu: string;
  gpu: string;
  /** Its graphics adapter can encode here. */
  hasEncoder: boolean;
  /** Computing power; 0 when nobody has rated the machine. */
  power: number;
}

/** The service's rules about encoding on the graphics adapter. */
export interface HardwareCodecRules {
  refusedDevices: unknown;
  isForUser: boolean;
  isForLevel: boolean;
  byLevel: { anchorLevel?: Range; cpuPower?: Range } | undefined;
  isShownToAll: boolean;
  adapters: unknown;
}

export interface Resolution1080Rules {
  "1080pConfig"?: { cpuList?: unknown; cpuPower?: number | string };
  "1080pNotJudgeCpuUids"?: unknown;
}

export interface StreamAbilities {
  showHwEncodeSwitch: boolean;
  cpuEnableFor1080: boolean;
  gpuEnableFor1080: boolean;
  /** The service has decided for this host, whatever his machine is. */
  isFixed: boolean;
  has1080: boolean;
}

export function streamAbilitiesOf(
  machine: StreamingMachine,
  hardware: HardwareCodecRules,
  { "1080pConfig": rules = {}, "1080pNotJudgeCpuUids": fixed }: Resolution1080Rules,
): StreamAbilities {
  const { power, userId, mainUserId } = machine;
  const isInLevel =
    isWithin(hardware.byLevel?.anchorLevel, Number(machine.anchorLevel)) &&
    isWithin(hardware.byLevel?.cpuPower, power);
  const showHwEncodeSwitch =
    machine.hasEncoder &&
    !holdsId(hardware.refusedDevices, machine.deviceId) &&
    (hardware.isForUser || hardware.isForLevel || isInLevel || hardware.isShownToAll);
  const cpuEnableFor1080 =
    power >= Number(rules.cpuPower ?? 0) || holdsPartOf(rules.cpuList, machine.cpu);
  const gpuEnableFor1080 = showHwEncodeSwitch && holdsPartOf(hardware.adapters, machine.gpu);
  const isFixed = holdsId(fixed, userId, mainUserId);
  const has1080 = isFixed || cpuEnableFor1080 || gpuEnableFor1080;
  return { showHwEncodeSwitch, cpuEnableFor1080, gpuEnableFor1080, isFixed, has1080 };
}
