import { promisify } from "node:util";

import x11, { type Client } from "x11";

/** A line to the window system; whoever opens it ends it. */
export interface WindowLine {
  readonly client: Client;
  readonly root: number;
}

export async function openWindowLine(): Promise<WindowLine> {
  const { client, screen } = await promisify(x11.createClient)();
  client.atoms = {}; // the package would take those of another screen, where each has its own number
  client.on("error", () => {}); // a window may have gone before the request reached the server
  return { client, root: screen[0]!.root };
}
