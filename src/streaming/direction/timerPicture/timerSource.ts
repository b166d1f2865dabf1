import { TimerPainter } from "#streaming/direction/timerPicture/timerPainter.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The painted countdown in the programme: there is one at most. */

export const timerSourceInfo = new TimerPainter();
let timerSourceId: string | undefined;

export const hasTimerSource = (): boolean => timerSourceId !== undefined;

export const isTimerSource = (id: string): boolean => id === timerSourceId;

/** Nothing when the host has deleted it himself. */
export const timerSource = (): Source | undefined =>
  rootStore().streaming.streamSdk?.getSourceById(timerSourceId ?? "", true);

export function setTimerSource({ id }: Source): void {
  timerSourceId = id;
}

/** Takes it out of the programme. */
export function clearTimerSource(): void {
  timerSourceInfo.clear();
  const source = timerSource();
  if (source) rootStore().streaming.streamSdk?.removeSource(source);
  timerSourceId = undefined;
}
