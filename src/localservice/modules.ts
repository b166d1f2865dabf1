import { createHash } from "node:crypto";

import { settings } from "#common/settings.ts";
import { lookAsset, lookTexts, textAnswer } from "#localservice/sites/look.ts";

/** The files of the page modules, by path: `live-selector/index.html`. */
const files = new Map(
  Object.entries(
    import.meta.glob<string>("./modules/*/*", { query: "?raw", import: "default", eager: true }),
  ).map(([path, text]) => [path.replace("./modules/", ""), text]),
);

/** Windows show these pages in frames and give them their properties; see `modules/frame.js`. */
export const moduleNames = [...files.keys()]
  .filter((path) => path.endsWith("/index.html"))
  .map((path) => path.replace("/index.html", ""));

/** Another one whenever a file is: the program never asks again for what it has under a version. */
export const VERSION = `1.0.${createHash("sha1")
  .update([...files.values(), ...lookTexts.values()].join("\n"))
  .digest()
  .readUInt32BE()}`;

/** The module's page. In the document of all modules `version` is a placeholder. */
export function moduleAddress(name: string, version = VERSION): string {
  return `${settings.contentAddress}/modules/${name}/${version}/index.html`;
}

/**
 * Every version is the same here; the grey ones only have another number. What all pages share lies in each
 * module's folder too, so that it has a version there.
 */
export function moduleFile(name: string, path: string): Response | undefined {
  const text = files.get(`${name}/${path}`);
  return text === undefined ? lookAsset(`/${path}`) : textAnswer(path, text);
}
