import { mean } from "lodash-es";

import type { FacePoints } from "#platform/media/engine/filters/person/findPeople.ts";
import type { Region } from "#platform/media/engine/filters/regions.ts";

/** The outline of a face that looks into the camera, by the numbers of its points. */
export const FACE_OVAL = [
  10, 338, 297, 332, 284, 251, 389, 356, 454, 323, 361, 288, 397, 365, 379, 378, 400, 377, 152, 148,
  176, 149, 150, 136, 172, 58, 132, 93, 234, 127, 162, 21, 54, 103, 67, 109,
];
/** Its outermost part may be what lies beside it. */
const INSIDE = 0.95;

/** Where a face is seen in a picture of that size. */
export function faceRegion(points: FacePoints, width: number, height: number): Region {
  const along = (axis: 0 | 1, size: number) => {
    const all = FACE_OVAL.map((point) => (points[2 * point + axis] ?? 0) / size);
    const middle = mean(all);
    return all.map((at) => middle + INSIDE * (at - middle));
  };
  const [x, y] = [along(0, width), along(1, height)];
  return (line) => {
    const crossings = x.flatMap((toX, index) => {
      const [fromX = 0, fromY = 0, toY = 0] = [x.at(index - 1), y.at(index - 1), y[index]];
      const isCrossed = fromY > line !== toY > line;
      return isCrossed ? [fromX + ((line - fromY) / (toY - fromY)) * (toX - fromX)] : [];
    });
    return crossings.length > 0 ? [Math.min(...crossings), Math.max(...crossings)] : undefined;
  };
}
