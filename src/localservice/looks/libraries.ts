/*
 * Holds the catalogue of looks, props and cards that hosts choose from, and finds its parts by id.
 * One table, built on loading, leads from a library's id to categories and their entries. Listing
 * categories and materials gives out ids made of positions in that table, and looking up an entry
 * takes such an id apart again. Pictures are drawn with the table, while a material's file is made
 * only when its function is called.
 */
import { colourLooks } from "#common/colourLooks.ts";
import { settings } from "#common/settings.ts";
import { colourPicture, tablePixels } from "#localservice/looks/colourLooks.ts";
import { goodsCards } from "#localservice/looks/goodsCards.ts";
import {
  layersOf,
  lightOf,
  lookPicture,
  partLooks,
  partPicture,
  wholeLooks,
} from "#localservice/looks/makeup.ts";
import { asPng, makeupPackage, propPackage } from "#localservice/looks/packages.ts";
import {
  effectProps,
  guidePicture,
  interactiveProps,
  propPicture,
} from "#localservice/looks/props.ts";

/** A material as hosts see it, and how its files are made when somebody fetches them. */
interface Entry {
  readonly name: string;
  readonly picture: string;
  /**
   * Makes the file anew at each call and keeps nothing.
   */
  readonly resource: () => Promise<Uint8Array<ArrayBuffer>>;
  /**
   * Also the extension of the file in the address that materialsOf gives out.
   */
  readonly kind: "zip" | "png";
  readonly isNew?: boolean;
}

interface Category {
  readonly name: string;
  readonly entries: readonly Entry[];
}

/** By the group or template that the program asks for. */
const libraries: Readonly<Record<string, readonly Category[]>> = {
  "260001": [
    {
      name: "新版剖分",
      entries: Object.entries(wholeLooks).map(([name, palette]) => ({
        name,
        picture: lookPicture(palette),
        resource: () => makeupPackage(layersOf(palette), lightOf(palette)),
        kind: "zip",
      })),
    },
  ],
  "324001": Object.entries(partLooks).map(([category, { shape, strength, colours }]) => ({
    name: category,
    entries: Object.entries(colours).map(([name, colour]) => ({
      name,
      picture: partPicture(shape, colour),
      resource: () => makeupPackage([{ shape, colour, strength }]),
      kind: "zip",
    })),
  })),
  "318001": [
    {
      name: "风格",
      entries: colourLooks.map((look) => ({
        name: look.label,
        picture: colourPicture(look),
        // The table is asked for with 64 here, while the one inside a makeup package is asked for
        // with 16.
        resource: () => asPng(tablePixels(look, 64)),
        kind: "png",
        isNew: look === colourLooks.at(-1),
      })),
    },
  ],
  "322003": Object.entries(effectProps).map(([category, props]) => ({
    name: category,
    entries: propEntries(props),
  })),
  COMMON: [
    {
      name: "商品信息卡",
      entries: Object.entries(goodsCards).map(([name, picture]) => ({
        name,
        picture,
        resource: () => asPng(picture),
        kind: "png",
      })),
    },
  ],
  "28002": [{ name: "互动道具", entries: propEntries(interactiveProps) }],
};

/**
 * A function declaration, because the table above calls it before this line is reached.
 */
function propEntries(props: typeof interactiveProps): readonly Entry[] {
  return Object.entries(props).map(([name, prop]) => ({
    name,
    picture: propPicture(prop),
    // Without a guide the second argument is undefined, and the package gets no guide picture.
    resource: () => propPackage(prop.parts, prop.guide && guidePicture(prop.guide)),
    kind: "zip",
  }));
}

const NEW = "8";

export function categoriesOf(library: string) {
  // An unknown library gives an empty list. The id is the library and the position, so "324001-1"
  // is 眉毛, and moving a category changes what its id means.
  return (libraries[library] ?? []).map(({ name }, i) => ({
    categoryId: `${library}-${i}`,
    name,
    materialType: "100",
    materialGroupId: library,
    templateId: library,
  }));
}

export function materialsOf(categoryId: string) {
  // Ids are split at dashes, so a library's own key must not contain one. A missing index becomes
  // NaN, finds no category and ends in an empty list.
  const [library = "", index] = categoryId.split("-");
  return (libraries[library]?.[Number(index)]?.entries ?? []).map(({ name, kind, isNew }, i) => {
    const tid = `${categoryId}-${i}`;
    const address = `${settings.contentAddress}/material/${tid}`;
    return {
      tid,
      name,
      logoUrl: `${address}/picture.svg`,
      resourceUrl: `${address}/content.${kind}`,
      extend: { specialMark: isNew ? NEW : "" },
    };
  });
}

export function entryOf(tid: string): Entry | undefined {
  // "324001-0-2" is the third colour of the first category: 珊瑚 of 口红. A part that is missing or
  // out of range gives undefined instead of throwing.
  const [library = "", category, entry] = tid.split("-");
  return libraries[library]?.[Number(category)]?.entries[Number(entry)];
}
