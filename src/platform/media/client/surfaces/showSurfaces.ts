/*
 * Keeps a layer behind the page in step with the mirror's state. Each change closes the surfaces
 * whose display is gone, then makes or updates those of this window, then passes the mirror to
 * meters and gifts. A change in whether the page is seen only refreshes the surfaces. The returned
 * function undoes all of it.
 */
import { onSeen } from "#platform/desktop/page/seen.ts";
import type { Levels } from "#platform/media/client/levels.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import { DrawnMeters } from "#platform/media/client/surfaces/drawnMeters.ts";
import { GiftLayer } from "#platform/media/client/surfaces/giftLayer.ts";
import { Surface } from "#platform/media/client/surfaces/surface.ts";
import type { Uuid } from "#platform/media/programme/programme.ts";
import type { Snapshot } from "#platform/media/protocol.ts";

/**
 * Shows the live pictures that belong to this page's window, beneath the page's own content: where one
 * is to be seen the page has no background. Returns what ends it.
 */
export function showSurfaces(mirror: Mirror, levels: Levels): () => void {
  const layer = document.createElement("div");
  Object.assign(layer.style, {
    position: "fixed",
    inset: "0",
    zIndex: "-1",
    pointerEvents: "none",
  });
  document.body.prepend(layer);
  const surfaces = new Map<Uuid, Surface>();
  const meters = new DrawnMeters(layer, levels);
  const gifts = new GiftLayer();

  const update = (state: Snapshot) => {
    const { displays } = state.programme;
    for (const [uuid, surface] of surfaces) {
      // A Map allows the current entry to be deleted while it is iterated, so no copy of the keys
      // is needed.
      if (displays[uuid]) continue;
      surface.close();
      surfaces.delete(uuid);
    }
    for (const display of Object.values(displays)) {
      if (display.window !== mirror.window) continue;
      const surface = surfaces.get(display.uuid) ?? new Surface(layer, display);
      surfaces.set(display.uuid, surface);
      surface.update(display, state);
    }
    meters.update(mirror);
    gifts.update(mirror);
  };
  const refresh = () => surfaces.forEach((surface) => surface.refresh());

  const endWatch = mirror.onChange(update);
  const endSeen = onSeen(refresh);
  // The first drawing comes from the state already there, without waiting for a change.
  update(mirror.state);
  return () => {
    // Both subscriptions end first, so that no update or refresh reaches a surface that has been
    // closed.
    endWatch();
    endSeen();
    surfaces.forEach((surface) => surface.close());
    meters.close();
    gifts.close();
    layer.remove();
  };
}
