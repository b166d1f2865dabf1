import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveMode } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore, rapidModeStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

export interface PowerRange {
  min_power?: number | string;
  max_power?: number | string;
}

/** Whether the mode is offered on a machine of that power. An open end of the range has no limit. */
export function isRapidModeFor(
  power: number | undefined,
  range: PowerRange | undefined,
  { isDisabled, isForced }: { isDisabled: boolean; isForced: boolean },
): boolean {
  if (isDisabled) return false;
  if (isForced) return true;
  if (power === undefined) return false;
  const max = Number(range?.max_power) || Number.MAX_SAFE_INTEGER;
  const min = Number(range?.min_power) || 0;
  return min <= power && power <= max;
}

export function isRapidModeAvailable(): boolean {
  const config = rapidModeStore.get("rapidConfig") as
    | { rapidLivePowerRange?: PowerRange }
    | undefined;
  const switches = {
    isDisabled: featureSwitchStore.isOn("disableRapidMode"),
    isForced: featureSwitchStore.isOn("rapidModeForceOpen"),
  };
  const power = localStore.get(StoreKey.CPU_POWER);
  const range = config?.rapidLivePowerRange;
  rendererLogger.info("showRapidMode", switches, power, range);
  return isRapidModeFor(power, range, switches);
}

/** Long enough to read what happens. */
const RELAUNCH_AFTER = 1500;
let isRelaunching = false;

/** The mode holds from the next start, so the program starts anew. False when it does so already, or may not now. */
export function toggleRapidMode(on: boolean): boolean {
  if (isRelaunching) return false;
  const refusal = reasonToStay();
  if (refusal) {
    toast.error(refusal, { seconds: 3 });
    return false;
  }
  isRelaunching = true;
  const liveMode = on ? LiveMode.SPEED : LiveMode.NORMAL;
  monitorHolder.monitor?.sendEvent("CHANGE_LIVE_MODE", { et: TrackEventType.CLK, liveMode });
  rapidModeStore.set("liveMode", liveMode);
  toast.success(on ? "极速模式开启成功" : "极速模式关闭成功");
  setTimeout(() => tellMain(IpcChannel.APP_RELAUNCH), RELAUNCH_AFTER);
  return true;
}
