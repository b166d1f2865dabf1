import type { DisplayBox } from "#streaming/sdk/models/display.ts";

/** How much of the viewers' picture a video takes. Plain numbers in pixels of the picture. */
export function shareCovered(box: DisplayBox, output: { width: number; height: number }): number {
  const area = output.width * output.height;
  if (area === 0) return 0;
  const width = Math.min(box.x + box.width, output.width) - Math.max(box.x, 0);
  const height = Math.min(box.y + box.height, output.height) - Math.max(box.y, 0);
  return (Math.max(0, width) * Math.max(0, height)) / area;
}
