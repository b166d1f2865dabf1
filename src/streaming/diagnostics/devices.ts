import { isSameString } from "#common/text.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Devices that a finding about the live names. */

export const findVolControl = (uuid: unknown): VolControl | undefined =>
  startedEngine().volControls.find((control) => isSameString(control.uuid, uuid));

/** The camera in front unless another is named. Says whether there is one. */
export function refreshCameraDevice(uuid?: string): boolean {
  const { streaming } = rootStore();
  const camera = uuid ? startedEngine().getSourceByUuid(uuid) : streaming.getTopVisibleCamera();
  camera?.RefreshDevice();
  return camera !== undefined;
}
