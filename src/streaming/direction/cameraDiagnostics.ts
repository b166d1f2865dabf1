import { SourceType } from "#common/sourceType.ts";
import type { Source } from "#engine/models/source.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";

/** What the service asks of the host's camera. */

/** Where the first camera or capture card stands, -1 without one. */
export const findFirstCameraIndex = (sources: readonly Source[]): number =>
  sources.findIndex(({ type }) => isCameraType(type) || type === SourceType.DECKLINK);

/** A clip of the raw camera for the service's own look at it; none is made yet. */
export function startDiagnoseVideoRecord(_taskId: string, _task: unknown): void {}

/** The web address of a picture of the camera; empty: there is none. */
export async function getCameraSnapshot(_wish: unknown): Promise<string> {
  return "";
}
