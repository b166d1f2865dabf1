import { AEC_FILTER } from "#common/filters.ts";
import { isMediaDeviceSource } from "#common/sourceKinds.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";

/** Sets how a source's sound is cleaned; `params` as JSON text or as they are. */
export function setOrvApmParams(control: VolControl, params: unknown): void {
  rendererLogger.info("setOrvApmParams", control.uuid, control.sourceUuid);
  if (!isMediaDeviceSource(control.sourceType)) return;
  try {
    const filter = control
      .getNativeSourceInstance()
      .filters.find(({ type }) => type === AEC_FILTER);
    if (!filter) return;
    filter.SetSettings(typeof params === "string" ? params : JSON.stringify(params));
  } catch (error) {
    rendererLogger.error("[streaming]setOrvApmParams fail", error);
  }
}
