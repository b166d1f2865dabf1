import { IpcChannel } from "#common/ipcChannel.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Material, MaterialCategory } from "#gateway/protocol/calls/liveRoom.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { missingAssets } from "#renderer/base/assetFiles.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

const BUSINESS = "orvlive";

/** One of the service's libraries: its categories, which of them count, and what they hold. */
interface Library {
  categories(): Promise<readonly MaterialCategory[] | undefined>;
  choose(all: readonly MaterialCategory[]): readonly MaterialCategory[];
  materials(category: MaterialCategory): Promise<readonly Material[] | undefined>;
}

const all: Library["choose"] = (categories) => categories;

/** A library of the material service, by its group. */
const groupLibrary = (group: string, type: string, choose = all, bizScene?: string): Library => ({
  choose,
  async categories() {
    const request = { materialGroupId: group, materialType: type, bizLine: BUSINESS };
    const answer = await liveRoomApi.listMaterialCategories({
      ...request,
      ...(bizScene && { bizScene }),
    });
    return answer.categoryList;
  },
  async materials({ categoryId, materialType, materialGroupId = group }) {
    const answer = await liveRoomApi.listMaterials({
      materialGroupId,
      materialType,
      materialCategoryId: categoryId,
      bizLine: BUSINESS,
      bizScene: BUSINESS,
    });
    return answer.materialList;
  },
});

/** A library of the template service, by its template. */
const templateLibrary = (
  template: string,
  choose: Library["choose"],
  bizLine?: string,
): Library => ({
  choose,
  async categories() {
    const request = { templateId: template, materialType: "100" };
    const answer = await liveRoomApi.listOrvpaiCategories({
      ...request,
      ...(bizLine && { bizLine }),
    });
    return answer.model;
  },
  async materials({ templateId = template, materialType, categoryId }) {
    const request = { templateId, materialType, categoryId, version: "1000" };
    return (await liveRoomApi.listOrvpaiMaterials(request)).model;
  },
});

const BEAUTY_CATEGORY = "1404033";
const MAKEUP_NAME = "新版剖分";

/** Each with its name in the log: beauty, make-up as a whole and by parts, effects, interaction. */
const libraries: readonly (readonly [name: string, Library])[] = [
  [
    "getMeiyanMaterialCategory",
    groupLibrary(
      "318007",
      "21",
      (categories) => categories.filter(({ categoryId }) => categoryId === BEAUTY_CATEGORY),
      BUSINESS,
    ),
  ],
  [
    "getMeizhuangCategory",
    templateLibrary(
      "260001",
      (categories) => categories.filter(({ name }) => name?.includes(MAKEUP_NAME)).slice(0, 1),
      BUSINESS,
    ),
  ],
  ["getCustomMeizhuangCategory", groupLibrary("324001", "100")],
  ["getEffectMaterialCategory", groupLibrary("322003", "100")],
  ["getInteractMaterialCategory", templateLibrary("28002", (categories) => categories.slice(0, 1))],
];

/** Has main fetch what the camera's windows will offer, so that it is there when it is chosen. */
export async function prefetchMaterialLists(): Promise<void> {
  // one after the other: all lists at once would hold up the page, which may be on the air
  for (const [name, library] of libraries)
    await download(library).catch((error: unknown) =>
      rendererLogger.info(`[streaming]${name} fail`, error),
    );
}

async function download(library: Library): Promise<void> {
  const chosen = library.choose((await library.categories()) ?? []);
  const lists = await Promise.all(chosen.map((category) => library.materials(category)));
  const url = await missingAssets(
    lists
      .flatMap((list) => (Array.isArray(list) ? (list as readonly Material[]) : []))
      .map(({ resourceUrl }) => resourceUrl),
  );
  if (url.length > 0) shell.post(IpcChannel.START_DOWNLOAD_FILE, { url });
}
