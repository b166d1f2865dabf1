import { isEqual } from "lodash-es";

import type { Contents } from "#platform/media/engine/composing/contents.ts";
import { bytes } from "#platform/media/engine/pixels/picture.ts";
import { lookOf } from "#platform/media/programme/look.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { SeenSource } from "#platform/media/protocol.ts";

const LOOKS = 4;

/** What these sources show, before their filters, over so many milliseconds. */
export async function lookAt(
  contents: Contents,
  sources: readonly Uuid[],
  time: number,
): Promise<Record<Uuid, SeenSource>> {
  const seen: Record<Uuid, SeenSource> = {};
  for (let count = 0; count < LOOKS; count++) {
    if (count > 0) await new Promise((resolve) => setTimeout(resolve, time / (LOOKS - 1)));
    await contents.refresh(sources, performance.timeOrigin + performance.now());
    const facts = new Map(contents.facts());
    for (const source of sources) {
      const { width = 0, height = 0, activeFps = 0 } = facts.get(source) ?? {};
      const picture = contents.rawOf(source)?.picture;
      const before = seen[source];
      const rate = Math.max(activeFps, before?.fps ?? 0);
      if (!picture || width === 0) {
        seen[source] = { width, height, fps: rate, isStill: false };
        continue;
      }
      const look = lookOf({ ...picture, bytes: bytes.subarray(picture.y, picture.u) });
      const isStill = (before?.isStill ?? true) && isSame(look.print, before?.look?.print);
      seen[source] = { width, height, fps: rate, look, isStill };
    }
  }
  return seen;
}

const isSame = (now: readonly number[], before: readonly number[] | undefined) =>
  !before || isEqual(now, before);
