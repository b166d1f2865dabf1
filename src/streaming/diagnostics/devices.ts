import { isSameString } from "#common/text.ts";
import type { VolControl } from "#streaming/sdk/models/volControl.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

/** Devices that a finding about the live names. */

export const findVolControl = (uuid: unknown): VolControl | undefined =>
  startedSdk().volControls.find((control) => isSameString(control.uuid, uuid));

/** The camera in front unless another is named. Says whether there is one. */
export function refreshCameraDevice(uuid?: string): boolean {
  const { streaming } = rootStore();
  const camera = uuid ? startedSdk().getSourceByUuid(uuid) : streaming.getTopVisibleCamera();
  camera?.RefreshDevice();
  return camera !== undefined;
}
