import { isEqual } from "lodash-es";

import { TransformAction } from "#common/sceneEditing.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import { arrange } from "#platform/media/client/preview/arrange.ts";
import { itemOf, sceneOf, type Uuid } from "#platform/media/programme/programme.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";

/**
 * What was fitted to the screen before anybody knew its size has the whole screen for its frame. With the first
 * picture the frame becomes as large as that, or it would take the mouse from all that is beside it.
 */
export function fitFirstPicture(mirror: Mirror, scene: Uuid, source: Uuid): void {
  const itemNow = () => itemOf(sceneOf(mirror.state.programme, scene), source);
  const place = itemNow()?.transform;
  const end = mirror.onChange(({ running }) => {
    const isMoved = !place || !isEqual(itemNow()?.transform, place);
    if (!isMoved && !running.sources[source]?.width) return;
    end();
    if (!isMoved) queueMicrotask(fit);
  });
  const fit = () => {
    const { programme, running } = mirror.state;
    const sizeOf = (uuid: Uuid) => running.sources[uuid] ?? { width: 0, height: 0 };
    const stage = { ...streamFormat(programme.stream), sizeOf };
    const item = itemNow();
    const changes = item ? arrange(item, TransformAction.FIT_SCREEN, stage) : [];
    if (changes.length > 0)
      mirror.apply(...changes.map((change) => ({ do: "setTransform", scene, ...change }) as const));
  };
}
