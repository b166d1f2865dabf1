import { promisify } from "node:util";

import x11, { type Client } from "x11";

export const HIDDEN = "hidden";
const VIEWABLE = 2;

/** "1280x720", or `HIDDEN` while it is minimised; nothing once it has gone. */
export async function windowSize(client: Client, handle: string): Promise<string | undefined> {
  try {
    const window = Number(handle);
    const { mapState } = await promisify(client.GetWindowAttributes.bind(client))(window);
    const { width, height } = await promisify(client.GetGeometry.bind(client))(window);
    return mapState === VIEWABLE ? `${width}x${height}` : HIDDEN;
  } catch {
    return undefined;
  }
}

/** A line to the window system; whoever opens it ends it. */
export async function windowLine(): Promise<Client> {
  const { client } = await promisify(x11.createClient)();
  client.on("error", () => {}); // a window may have gone
  return client;
}
