import { isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { fieldsOf, textOf } from "#common/text.ts";
import { sourceEditStore } from "#renderer/base/stores.ts";
import { pathIn } from "#streaming/direction/answers/sourceRules.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { isTimerSource } from "#streaming/direction/timerPicture/timerSource.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { sourceOf } from "#streaming/state/sourceOf.ts";

/** What the host adds and then does not fill goes with its editor. */

/** Offered to the host or being made: a source waits for them, also without its editor. */
export const smallerFilms = new WeakMap<Source, Promise<unknown>>();

export function removeIfEmpty(source: Source): void {
  const { type, id } = source;
  if (!isSource(type, "filledInEditor") || isTimerSource(id)) return;
  const offer = smallerFilms.get(source);
  const isEmpty = () =>
    type === SourceType.TEXT ? textOf(source.settings["text"]) === "" : !pathIn(source.settings);
  if (offer) void offer.then(() => isEmpty() && removeSourceFromScene(source));
  else if (isEmpty()) removeSourceFromScene(source);
}

/** The one whose editor was opened last. */
let edited: string | undefined;

/** Another scene or the next source's editor takes its editor away. What the host is writing there stays. */
export function leaveEdited(next?: Source): void {
  const left = edited === next?.id ? undefined : sourceOf({ sourceId: edited });
  edited = next?.id;
  const { sourceId } = fieldsOf(sourceEditStore.get("historyEditText"));
  if (left && left.id !== sourceId) removeIfEmpty(left);
}
