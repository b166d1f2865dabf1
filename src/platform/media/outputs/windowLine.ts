import { promisify } from "node:util";

import x11, { type Client } from "x11";

/** A line to the window system; whoever opens it ends it. */
export interface WindowLine {
  readonly client: Client;
  readonly root: number;
}

export const HIDDEN = "hidden";
const VIEWABLE = 2;

export async function openWindowLine(): Promise<WindowLine> {
  const { client, screen } = await promisify(x11.createClient)();
  client.on("error", () => {}); // a window may have gone
  return { client, root: screen[0]!.root };
}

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
