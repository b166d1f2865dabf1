/** The channel on which main answers a page with the assets released to this user. */
export const GET_ASSETS = "_zdv_runtime_assets_manager__GET_ASSETS";

/** Something that the program may load while it runs: a script, a worker. */
export interface RuntimeAsset {
  id: string;
  type?: string;
  path?: string;
}

/** The assets as a page and main know them. */
export class RuntimeAssetsStore {
  assets: readonly RuntimeAsset[] = [];

  setAssets(assets: readonly RuntimeAsset[]): void {
    this.assets = assets;
  }

  getAssets(): readonly RuntimeAsset[] {
    return this.assets;
  }

  getAssetsByType(type: string): readonly RuntimeAsset[] {
    return this.assets.filter((asset) => asset.type === type);
  }

  getAssetById(id: string): RuntimeAsset | undefined {
    return this.assets.find((asset) => asset.id === id);
  }

  clearAssets(): void {
    this.assets = [];
  }
}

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
