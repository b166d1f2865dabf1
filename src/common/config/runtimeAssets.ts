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
