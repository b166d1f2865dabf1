declare const URL: new (address: string) => { pathname: string };

/**
 * Where a downloaded asset lies: in the download folder, under the path of its address. Nothing for
 * a text that is no address, or one that would lead out of the folder.
 */
export function assetPath(downloadFolder: string, address: string): string | undefined {
  let path: string;
  try {
    path = new URL(address).pathname;
  } catch {
    return undefined;
  }
  const segments = path.split(/[/\\]/).filter(Boolean);
  if (segments.length === 0 || segments.includes("..")) return undefined;
  return [downloadFolder, ...segments].join("/");
}

/** Where a downloaded archive's content lies: in the folder of its name beside it. */
export function assetFolder(path: string): string | undefined {
  return /\.(zip|mai)$/i.test(path) ? path.replace(/\.\w+$/, "") : undefined;
}
