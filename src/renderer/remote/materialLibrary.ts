import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Material, MaterialCategory } from "#gateway/protocol/calls/liveRoom.ts";

const BUSINESS = "orvlive";

/** What a host is offered, with its name and picture. */
export interface OfferedMaterial extends Material {
  readonly tid: string;
  readonly name: string;
  readonly logoUrl: string;
}

/** As `PictureChoice` shows it. */
export const cardOf = ({ tid, name, logoUrl }: OfferedMaterial) => ({
  key: tid,
  title: name,
  picture: logoUrl,
});

export interface FilledCategory extends MaterialCategory {
  readonly materialList: readonly OfferedMaterial[];
}

interface GroupWish {
  readonly type?: string;
  readonly bizScene?: string;
  isWanted?(category: MaterialCategory): boolean;
}

/** A group of the service's materials, all categories at once: makeup, props, short sounds. */
export async function queryMaterialGroup(
  group: string,
  { type = "100", bizScene, isWanted = () => true }: GroupWish = {},
): Promise<readonly FilledCategory[]> {
  const { categoryList = [] } = await liveRoomApi.listMaterialCategories({
    materialGroupId: group,
    materialType: type,
    bizLine: BUSINESS,
    ...(bizScene && { bizScene }),
  });
  return Promise.all(
    categoryList.filter(isWanted).map(async (category) => {
      const { materialGroupId = group, materialType, categoryId } = category;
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

/** What a template offers in its first category of that name, or in its first one. */
export async function queryMaterialTemplate(
  template: string,
  version?: string,
  name = "",
  bizLine?: string,
): Promise<readonly OfferedMaterial[]> {
  const asked = { templateId: template, materialType: "100", ...(bizLine && { bizLine }) };
  const { model = [] } = await liveRoomApi.listOrvpaiCategories(asked);
  const category = model.find((each) => textOf(each.name).includes(name));
  if (!category) return [];
  const { templateId = template, materialType, categoryId } = category;
  const request = { templateId, materialType, categoryId, ...(version && { version }) };
  return materialsIn((await liveRoomApi.listOrvpaiMaterials(request)).model);
}

/** Makeup for the whole face. */
export const queryWholeMakeup = () => queryMaterialTemplate("260001", "1000", "新版剖分", BUSINESS);

const materialsIn = (list: unknown) =>
  Array.isArray(list) ? (list as readonly OfferedMaterial[]) : [];
