/*
 * Fetches makeup materials from the live room service in two ways. For the whole face it picks one
 * category by its name and then asks for that category's materials; for single parts it lists the
 * categories and asks for the materials of each. Nothing is kept between calls, and a failed
 * request rejects the returned promise.
 */
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Material, MaterialCategory } from "#gateway/protocol/calls/liveRoom.ts";

export interface MakeupMaterial extends Material {
  readonly tid: string;
  readonly name: string;
  readonly logoUrl: string;
}

/** Makeup for one part of the face. */
export interface MakeupCategory extends MaterialCategory {
  readonly materialList: readonly MakeupMaterial[];
}

const BUSINESS = "orvlive";
const WHOLE_FACE = "新版剖分";

/**
 * A reply without a list counts as empty; the entries themselves are not checked.
 */
const materialsIn = (list: unknown) => (Array.isArray(list) ? (list as MakeupMaterial[]) : []);

/** Looks for the whole face. */
export async function loadStyleMakeup(): Promise<readonly MakeupMaterial[]> {
  const { model = [] } = await liveRoomApi.listOrvpaiCategories({
    templateId: "260001",
    materialType: "100",
    bizLine: BUSINESS,
  });
  // The first match wins, and a category without a name is passed over.
  const category = model.find(({ name }) => name?.includes(WHOLE_FACE));
  if (!category) return [];
  const { templateId = "260001", materialType, categoryId } = category;
  const page = { version: "1000", currentPage: 1 };
  const request = { templateId, materialType, categoryId, ...page };
  return materialsIn((await liveRoomApi.listOrvpaiMaterials(request)).model);
}

/** All categories at once. */
export async function loadCustomMakeup(): Promise<readonly MakeupCategory[]> {
  const { categoryList = [] } = await liveRoomApi.listMaterialCategories({
    materialGroupId: "324001",
    materialType: "100",
    bizLine: BUSINESS,
  });
  // The requests run side by side, yet the result keeps the order of the categories; one failure
  // rejects them all.
  return Promise.all(
    categoryList.map(async (category) => {
      const { materialGroupId = "324001", materialType, categoryId } = category;
      const { materialList } = await liveRoomApi.listMaterials({
        materialGroupId,
        materialType,
        materialCategoryId: categoryId,
        bizLine: BUSINESS,
        bizScene: BUSINESS,
      });
      return { ...category, materialList: materialsIn(materialList) };
    }),
  );
}
