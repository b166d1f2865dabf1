import { settings } from "#common/settings.ts";

/** The files of the page modules, by path: `live-selector/index.html`. */
const files = new Map(
  Object.entries(
    import.meta.glob<string>("./modules/**/*", { query: "?raw", import: "default", eager: true }),
  ).map(([path, text]) => [path.replace("./modules/", ""), text]),
);

/** What modules share has no version: `/modules/frame.js`. */
export const sharedScripts = [...files].filter(([path]) => !path.includes("/"));

/** Windows show these pages in frames and give them their properties; see `modules/frame.js`. */
export const moduleNames = [...files.keys()]
  .filter((path) => path.endsWith("/index.html"))
  .map((path) => path.replace("/index.html", ""));

export const VERSION = "1.0.0";

/** The module's page. In the document of all modules `version` is a placeholder. */
export function moduleAddress(name: string, version = VERSION): string {
  return `${settings.contentAddress}/modules/${version}/${name}/index.html`;
}

/** Every version is the same here; the grey ones only have another number. */
export function moduleFile(path: string): string | undefined {
  return files.get(path);
}
