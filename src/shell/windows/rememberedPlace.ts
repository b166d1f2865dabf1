import type { Size } from "#common/mainWindow.ts";
import type { Stores } from "#common/openStores.ts";
import type { WindowType } from "#common/windowType.ts";
import type { Display, Rectangle, Screen } from "#platform/desktop/main/contract.ts";
import { keptWithin } from "#platform/desktop/main/rectangles.ts";

/** Where a window stood when it was closed last in this run, and on which display. */
interface RememberedPlace {
  x: number;
  y: number;
  lastDisplayId: number;
  displayX: number;
  displayY: number;
  displayScaleFactor: number;
}

type PlaceStore = Stores["windowConfigStore"];

const keyOf = (type: WindowType) => `windows.${type}.baseInfo`;

export function rememberPlace(
  store: PlaceStore,
  screen: Screen,
  type: WindowType,
  bounds: Rectangle,
): void {
  const display = screen.nearest(bounds);
  const place: RememberedPlace = {
    ...keptWithin(display.workArea, bounds),
    lastDisplayId: display.id,
    displayX: display.bounds.x,
    displayY: display.bounds.y,
    displayScaleFactor: display.scaleFactor,
  };
  store.set(keyOf(type), place);
}

/** Nothing when the display has gone or has changed: then the window opens at its usual place. */
export function recallPlace(
  store: PlaceStore,
  { displays }: Screen,
  type: WindowType,
  size: Size,
): { x: number; y: number } | undefined {
  const place = store.get<RememberedPlace>(keyOf(type));
  const display = place && displays.find((each) => isDisplayOf(place, each));
  return display && keptWithin(display.workArea, { x: place.x, y: place.y, ...size });
}

function isDisplayOf(place: RememberedPlace, { id, bounds, scaleFactor }: Display): boolean {
  return (
    place.lastDisplayId === id &&
    place.displayX === bounds.x &&
    place.displayY === bounds.y &&
    place.displayScaleFactor === scaleFactor
  );
}
