import { sortBy } from "lodash-es";

import { FilterShowType } from "#common/filters.ts";
import type { BeautyItem } from "#common/looks.ts";
import { versionGreater } from "#common/version.ts";
import {
  type BeautyEntry,
  type BeautyVersion,
  FilterSubModuleKind,
  type NamePair,
  type PropertyNode,
} from "#renderer/remote/beauty/beautyDocument.ts";

/** What the camera editor shows of the beauty filter, and how it names the filter's properties. */
export interface BeautyTables {
  /** Path of the filter's property to the editor's name. */
  keyMap: Record<string, string>;
  /** Beauty by the editor's headings. */
  myCameraShowConfig: Record<string, BeautyItem[]>;
  /** Body shaping by the editor's names. */
  mtCameraShowConfig: Record<string, { data: BeautyItem; children: ChoiceEntry[] }>;
  sortCameraTabs: FilterSubModuleKind[];
}

export interface ChoiceEntry {
  label: string | undefined;
  propertyName: string;
  enumValue: number | undefined;
  image: string;
  docLink: string;
}

/** Fails on a tree that lacks a picture or a group. */
export function beautyTables(
  { modules }: BeautyVersion,
  clientVersion: string,
  onBadPair: (pair: NamePair) => void,
): BeautyTables {
  const tables: BeautyTables = {
    keyMap: {},
    myCameraShowConfig: {},
    mtCameraShowConfig: {},
    sortCameraTabs: [],
  };
  if (!modules) return tables;
  const { keyMap } = tables;
  const read = (entry: BeautyEntry, options?: { nameChoices: boolean }) =>
    readEntry(entry, modules.module, keyMap, clientVersion, options);

  for (const group of sortBy(modules.moduleGroup, "height")) {
    if (group.pro_name_key) {
      if (isComplete(group.pro_name_key)) keyMap[group.pro_name_key.key] = group.pro_name_key.value;
      else onBadPair(group.pro_name_key);
    }
    tables.sortCameraTabs.push(group.type);

    if (group.type === FilterSubModuleKind.MY_SUB_MODULE) {
      for (const { name, pro_info } of sortBy(group.my_sub_module ?? [], "height"))
        tables.myCameraShowConfig[name] = sortBy(pro_info, "height").flatMap(
          (entry) => read(entry)?.data ?? [],
        );
    } else if (group.type === FilterSubModuleKind.MT_SUB_MODULE) {
      for (const entry of sortBy(group.mt_sub_module ?? [], "height")) {
        const shown = read(entry, { nameChoices: true });
        if (shown) tables.mtCameraShowConfig[shown.data.propertyName] = shown;
      }
    } else {
      for (const pair of group[group.type]?.pro_name_key ?? [])
        if (isComplete(pair)) keyMap[pair.key] = pair.value;
    }
  }
  return tables;
}

type CompletePair = NamePair & { key: string; value: string };
const isComplete = (pair: NamePair | undefined): pair is CompletePair =>
  !!pair?.key && !!pair.value;

/** Adds the entry's names to the map; nothing when this client does not show it. */
function readEntry(
  { name, pro_name_key: pair }: BeautyEntry,
  tree: readonly PropertyNode[],
  keyMap: BeautyTables["keyMap"],
  clientVersion: string,
  { nameChoices } = { nameChoices: false },
): { data: BeautyItem; children: ChoiceEntry[] } | undefined {
  if (!isComplete(pair)) return undefined;
  const { key, value, lowestVersion, blackVersionlist = [] } = pair;
  keyMap[key] = value;
  const node = findNode(tree, key.split(/[_.]/).slice(0, 3));
  if (!node) return undefined;

  const type = Number(pair.show_type ?? FilterShowType.NORMAL) || 0;
  const field = node.sub_type_field;
  const choices =
    field && type === FilterShowType.LIST_CHOICE ? (node.sub_module ?? []) : undefined;
  if (field && choices) {
    keyMap[`${key}.${field}`] = field;
    if (nameChoices) for (const choice of choices) keyMap[`${key}.${choice.name}`] = choice.name;
  }
  if (lowestVersion && versionGreater(lowestVersion, clientVersion)) return undefined;
  if (blackVersionlist.includes(clientVersion)) return undefined;

  const pictures = node.ext?.cameraImage;
  return {
    data: {
      label: name,
      propertyName: value,
      image: pictures?.image ?? "",
      checked: pictures?.choice ?? "",
      type,
      subTypeField: field,
    },
    children: (choices ?? []).map((choice) => ({
      label: choice.name_text,
      propertyName: choice.name,
      enumValue: choice.type,
      image: choice.ext?.imageUrl ?? "",
      docLink: choice.ext?.docLink ?? "",
    })),
  };
}

function findNode(
  nodes: readonly PropertyNode[],
  [name, ...rest]: readonly string[],
): PropertyNode | undefined {
  const node = nodes.find((each) => each.name === name);
  return node && rest.length > 0 ? findNode(node.sub_module ?? [], rest) : node;
}
