import type { Size } from "#common/mainWindow.ts";
import type { Stores } from "#common/openStores.ts";
import { WindowType } from "#common/windowType.ts";
import type { Display, Rectangle, Screen } from "#platform/desktop/main/contract.ts";
import { keptWithin } from "#platform/desktop/main/rectangles.ts";
import type { PageData } from "#shell/windows/windowTable.ts";

/** Where the host had put a window when it was closed last in this run, and on which display. */
interface RememberedPlace {
  x: number;
  y: number;
  lastDisplayId: number;
  displayX: number;
  displayY: number;
  displayScaleFactor: number;
}

type PlaceStore = Stores["windowConfigStore"];

const keyOf = (name: string) => `windows.${name}.baseInfo` as const;

/** Pages of the service share a type, and each has its own place. */
export function placeName(type: WindowType, { url }: PageData): string {
  if (type !== WindowType.IFRAME_MODAL || typeof url !== "string" || !URL.canParse(url))
    return type;
  const { host, pathname } = new URL(url);
  return `${type}.${(host + pathname).replaceAll(".", "_")}`; // a dot would part the store's key
}

export function rememberPlace(
  store: PlaceStore,
  screen: Screen,
  name: string,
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
  store.setMember(keyOf(name), place);
}

/** Nothing when the display has gone or has changed: then the window opens at its usual place. */
export function recallPlace(
  store: PlaceStore,
  { displays }: Screen,
  name: string,
  { width, height }: Size,
): { x: number; y: number } | undefined {
  const place = store.getMember(keyOf(name)) as RememberedPlace | undefined;
  const display = place && displays.find((each) => isDisplayOf(place, each));
  return display && keptWithin(display.workArea, { x: place.x, y: place.y, width, height });
}

function isDisplayOf(place: RememberedPlace, { id, bounds, scaleFactor }: Display): boolean {
  return (
    place.lastDisplayId === id &&
    place.displayX === bounds.x &&
    place.displayY === bounds.y &&
    place.displayScaleFactor === scaleFactor
  );
}
