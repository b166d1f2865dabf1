import { promisify } from "node:util";

import type { WindowLine } from "#platform/desktop/main/windowLine.ts";

export const HIDDEN = "hidden";
const VIEWABLE = 2;

/** "1280x720", or `HIDDEN` while it is minimised; nothing once it has gone. */
export async function windowSize(
  { client }: WindowLine,
  window: number,
): Promise<string | undefined> {
  try {
    const { mapState } = await promisify(client.GetWindowAttributes.bind(client))(window);
    const { width, height } = await promisify(client.GetGeometry.bind(client))(window);
    return mapState === VIEWABLE ? `${width}x${height}` : HIDDEN;
  } catch {
    return undefined;
  }
}
