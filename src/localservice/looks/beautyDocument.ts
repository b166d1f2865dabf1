import { FilterShowType } from "#common/filters.ts";
import { type BeautyItem, BODY_BEAUTY_ITEMS, FACE_BEAUTY_ITEMS, LEG_WAYS } from "#common/looks.ts";
import { settings } from "#common/settings.ts";

const legWays = { SMART: "智能拉腿", MANUAL: "手动拉腿", SEGMENTS: "分段拉腿" } as const;

/** What the beauty filter has, as the editor's configuration describes it. */
const properties = [
  ...Object.values(FACE_BEAUTY_ITEMS)
    .flat()
    .map(({ propertyName, subTypeField, ...item }) => ({
      name: propertyName,
      ...(subTypeField && { sub_type_field: subTypeField }),
      ext: picturesOf(item),
    })),
  ...BODY_BEAUTY_ITEMS.map(({ data: { propertyName, ...item } }) => ({
    name: propertyName,
    ext: picturesOf(item),
    ...(propertyName === "LongLeg" && {
      sub_type_field: "LongLegType",
      sub_module: Object.entries(LEG_WAYS).map(([way, name], type) => ({
        name,
        name_text: legWays[way as keyof typeof legWays],
        type,
        ext: {
          imageUrl: `${settings.contentAddress}/picture/beauty/${name}.png`,
          docLink: way === "SEGMENTS" ? `${settings.documentsAddress}/legs` : "",
        },
      })),
    }),
  })),
];

function picturesOf({ image, checked }: Pick<BeautyItem, "image" | "checked">) {
  return { cameraImage: { image, choice: checked } };
}

function entry({ label, propertyName, type, subTypeField }: BeautyItem, height: number) {
  const isList = subTypeField !== undefined || type === FilterShowType.LIST_CHOICE;
  const show_type = String(isList ? FilterShowType.LIST_CHOICE : FilterShowType.NORMAL);
  return {
    name: label,
    height,
    pro_name_key: { key: propertyName, value: propertyName, show_type },
  };
}

/** The camera editor's tabs and their items, in their order. */
export const beautyDocument = {
  configVersion: [
    {
      configName: "ZDVPyxoFilterConfig",
      version: "1",
      versionByUserId: [],
      versionByClientVersion: [],
    },
  ],
  ZDVPyxoFilterConfig: [
    {
      version: "1",
      modules: {
        module: properties,
        moduleGroup: [
          {
            type: "my_sub_module",
            height: 1,
            my_sub_module: Object.entries(FACE_BEAUTY_ITEMS).map(([name, items], height) => ({
              name,
              height,
              pro_info: items.map(entry),
            })),
          },
          { type: "mz_sub_module", height: 2, mz_sub_module: { pro_name_key: [] } },
          {
            type: "mt_sub_module",
            height: 3,
            mt_sub_module: BODY_BEAUTY_ITEMS.map(({ data }, height) => entry(data, height)),
          },
          { type: "lv_sub_module", height: 4, lv_sub_module: { pro_name_key: [] } },
        ],
      },
    },
  ],
};
