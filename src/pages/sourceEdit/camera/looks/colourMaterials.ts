import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Material, MaterialCategory } from "#gateway/protocol/calls/liveRoom.ts";
import { firstImagePath } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { downloaderStore } from "#renderer/base/stores.ts";

/** A look for the whole picture: its resource holds a table of colours. */
export interface ColourMaterial extends Material {
  readonly tid: string;
  readonly name: string;
  readonly logoUrl: string;
  readonly extend?: { readonly specialMark?: string };
}

export interface ColourCategory {
  readonly categoryId: string;
  readonly name: string;
  readonly data: readonly ColourMaterial[];
}

/** The service's mark for a material that is new. */
export const NEW_MARK = "8";
const EVERYTHING = "全部";
/** For no look there is the switch. */
const NO_LOOKS = ["无", "原图"];

/** Where everything lies that has been fetched, by its address. */
export type Downloaded = Readonly<Record<string, string | readonly string[] | undefined>>;

export const downloaded = () => downloaderStore.get(StoreKey.DOWNLOADER_FILE_MAP) ?? {};

/** The material's table on this machine; empty while it is not there. */
export const tableOf = (material: ColourMaterial, files: Downloaded) =>
  firstImagePath(files[material.resourceUrl]);

/** With their materials; has those fetched that are missing. One that fails stays empty, unless all do. */
export async function loadColourCategories(
  categories: readonly MaterialCategory[],
): Promise<readonly ColourCategory[]> {
  const wanted = categories.filter(({ name }) => name !== EVERYTHING);
  const failures: unknown[] = [];
  const filled = await Promise.all(
    wanted.map(async ({ categoryId, name = "" }) => {
      const { model } = await liveRoomApi
        .listCameraFilterMaterials({ categoryId })
        .catch((error: unknown) => {
          failures.push(error);
          return { model: [] };
        });
      const all = Array.isArray(model) ? (model as ColourMaterial[]) : [];
      const data = all.filter((material) => !NO_LOOKS.includes(material.name));
      const files = downloaded();
      fetchMaterials(data.filter(({ resourceUrl }) => files[resourceUrl] === undefined));
      return { categoryId, name, data };
    }),
  );
  if (failures.length > 0 && failures.length === wanted.length) throw failures[0];
  return filled;
}

/** Main brings them, and completes what lies on the disk but was never recorded. */
export function fetchMaterials(materials: readonly ColourMaterial[]): void {
  const url = materials.map(({ resourceUrl }) => resourceUrl);
  if (url.length > 0) tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
}
