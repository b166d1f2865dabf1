import { AEC_FILTER } from "#common/filters.ts";
import { isMediaDeviceSource } from "#common/sourceKinds.ts";
import { fieldsOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";

/** Sets how a source's sound is cleaned; `params` as JSON text or as they are. */
export function setOrvApmParams(control: VolControl, params: unknown): void {
  rendererLogger.info("setOrvApmParams", control.uuid, control.sourceUuid);
  if (!isMediaDeviceSource(control.sourceType)) return;
  try {
    const settings = fieldsOf(typeof params === "string" ? safeJsonParse(params) : params);
    control.getNativeSourceInstance().filterOf(AEC_FILTER)?.adopt(settings);
  } catch (error) {
    rendererLogger.error("[streaming]setOrvApmParams fail", error);
  }
}
