import { readdir, readFile } from "node:fs/promises";
import { basename, join } from "node:path";

import { once } from "lodash-es";
import sharp from "sharp";

/** The pictures that the desktop shows for installed programs. */

const ENTRIES = ["/usr/share/applications", "/usr/local/share/applications"];
const THEMES = ["48x48", "64x64", "32x32", "128x128", "scalable"].map(
  (size) => `/usr/share/icons/hicolor/${size}/apps`,
);
const SIZE = 32;

/** As a PNG; nothing for a program without one. */
export async function programIcon(executable: string): Promise<Buffer | undefined> {
  const icons = await iconNames();
  const name = basename(executable);
  const icon = icons.get(name) ?? name;
  const places = icon.startsWith("/")
    ? [icon]
    : [...THEMES, "/usr/share/pixmaps"].flatMap((folder) =>
        ["png", "svg"].map((kind) => join(folder, `${icon}.${kind}`)),
      );
  for (const place of places) {
    const picture = await readFile(place).catch(() => undefined);
    if (picture) return sharp(picture).resize(SIZE, SIZE, { fit: "inside" }).png().toBuffer();
  }
  return undefined;
}

/** By the name of the file that each entry of the programs' menu starts. */
const iconNames = once(async () => {
  const names = new Map<string, string>();
  for (const folder of ENTRIES)
    for (const file of await readdir(folder).catch(() => [])) {
      if (!file.endsWith(".desktop")) continue;
      const entry = await readFile(join(folder, file), "utf8").catch(() => "");
      const [, program] = /^Exec="?([^\s"]+)/m.exec(entry) ?? [];
      const [, icon] = /^Icon=(.+)$/m.exec(entry) ?? [];
      if (program && icon) names.set(basename(program), icon.trim());
    }
  return names;
});
