import { isCameraType } from "#common/sourceKinds.ts";
import type { Box } from "#platform/media/programme/placement.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { programme } from "#streaming/sdk/programme.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/**
 * Whom the host means where he names no camera: the one that he has selected, else the one of which most is seen.
 * Nothing without a camera in the scene.
 */
export function meantCamera(
  scene = rootStore().streaming.streamSdk?.currentScene,
): Source | undefined {
  const layers = scene?.getSourceListFlat() ?? [];
  const cameras = layers.filter(({ type }) => isCameraType(type));
  const selected = cameras.find((camera) => camera.selected);
  if (selected) return selected;
  const places = cameras.map(placeOf);
  const seen = places.map(
    (place, index) =>
      areaOf(place) -
      Math.max(0, ...places.slice(0, index).map((above) => areaOf(common(place, above)))),
  );
  return cameras[seen.indexOf(Math.max(...seen))];
}

const nowhere: Box = { x: 0, y: 0, width: 0, height: 0 };

/** As far as it lies in the picture. */
function placeOf({ visible, box }: Source): Box {
  return visible && box
    ? common(box, { x: 0, y: 0, ...streamFormat(programme().stream) })
    : nowhere;
}

function common(one: Box, other: Box): Box {
  const [x, y] = [Math.max(one.x, other.x), Math.max(one.y, other.y)];
  const width = Math.min(one.x + one.width, other.x + other.width) - x;
  const height = Math.min(one.y + one.height, other.y + other.height) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : nowhere;
}

const areaOf = ({ width, height }: Box): number => width * height;
