/*
 * Compares the installed graphics driver with the newest one the service lists for its maker.
 * checkDriver calls newestDriver, which fetches the document once and keeps it for later calls.
 * Undefined means that no comparison was possible, not that the driver is current.
 */
import { versionGreater } from "#common/version.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** The newest driver of a maker, as the service has it. */
export interface Driver {
  readonly latestVersion?: string;
  readonly downloadUrl?: string;
}

const MAKERS = ["nvidia", "intel", "amd"] as const;
interface DriverDocument {
  readonly gpuDriverSetting?: Partial<Record<(typeof MAKERS)[number], Driver>>;
}

let known: DriverDocument | undefined;

/** Nothing for an adapter whose maker the service doesn't know, and when it can't be asked. */
export async function newestDriver(gpuName: string): Promise<Driver | undefined> {
  try {
    // After a failed request known stays undefined, so the next call asks again.
    known ??= (await liveConfigApi.fetchGpuDriverConfig()) as DriverDocument;
  } catch (error) {
    rendererLogger.info("getGpuDriverConfig failed: ", error);
  }
  // The maker is found inside the lowercased name: "NVIDIA GeForce" gives "nvidia".
  const maker = MAKERS.find((name) => gpuName.toLowerCase().includes(name));
  return maker && known?.gpuDriverSetting?.[maker];
}

export interface DriverVerdict {
  readonly needUpdate: boolean;
  readonly downloadUrl?: string | undefined;
}

export async function checkDriver(
  gpuName: string,
  installed: string,
): Promise<DriverVerdict | undefined> {
  // Without both texts there is nothing to compare, and the service is not asked.
  if (!gpuName || !installed) return undefined;
  const newest = await newestDriver(gpuName);
  if (!newest?.latestVersion) return undefined;
  const { latestVersion, downloadUrl } = newest;
  return { needUpdate: versionGreater(latestVersion, installed), downloadUrl };
}
