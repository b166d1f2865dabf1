import { versionGte, versionLt } from "#common/version.ts";

/**
 * The remote configuration of the camera's beauty filter: several versions, and rules that say which
 * one a user gets. The names are those of the document.
 */
export const FilterConfigName = { ZDV_PYXO_FILTER_CONFIG: "ZDVPyxoFilterConfig" } as const;
const CONFIG = FilterConfigName.ZDV_PYXO_FILTER_CONFIG;

export interface BeautyDocument {
  configVersion: readonly VersionRule[];
  ZDVPyxoFilterConfig: readonly BeautyVersion[];
}

interface VersionRule {
  configName: string;
  version: string;
  versionByUserId: readonly { userId: readonly (string | number)[]; version: string }[];
  versionByClientVersion: readonly { client_version: string; version: string }[];
}

export interface BeautyVersion {
  version: string;
  client_version?: { min_version?: string; max_version?: string };
  modules?: { module: readonly PropertyNode[]; moduleGroup: readonly BeautyGroup[] };
}

/** A property of the filter, or what holds some; the children of a list are its choices. */
export interface PropertyNode {
  name: string;
  sub_module?: readonly PropertyNode[];
  /** The property that selects among the children. */
  sub_type_field?: string;
  ext?: {
    cameraImage?: { image?: string; choice?: string };
    imageUrl?: string;
    docLink?: string;
  };
  /** Of a choice: what it is called, and its value. */
  name_text?: string;
  type?: number;
}

export const FilterSubModuleKind = {
  MT_SUB_MODULE: "mt_sub_module",
  MY_SUB_MODULE: "my_sub_module",
  MZ_SUB_MODULE: "mz_sub_module",
  LV_SUB_MODULE: "lv_sub_module",
  OTHER_CONFIG_SUB_MODULE: "other_config_sub_module",
} as const;
export type FilterSubModuleKind = (typeof FilterSubModuleKind)[keyof typeof FilterSubModuleKind];

/** A tab of the editor; its content lies under the key that its type names. */
export interface BeautyGroup {
  type: FilterSubModuleKind;
  /** Place in the order. */
  height: number;
  pro_name_key?: NamePair;
  /** Body shaping. */
  mt_sub_module?: readonly BeautyEntry[];
  /** Beauty. */
  my_sub_module?: readonly { name: string; height: number; pro_info: readonly BeautyEntry[] }[];
  mz_sub_module?: { pro_name_key: readonly NamePair[] };
  lv_sub_module?: { pro_name_key: readonly NamePair[] };
  other_config_sub_module?: { pro_name_key: readonly NamePair[] };
}

export interface BeautyEntry {
  /** As the host reads it. */
  name: string;
  height: number;
  pro_name_key?: NamePair;
}

export interface NamePair {
  /** Path of the filter's own property. */
  key?: string;
  /** The name that the editor and stored settings use. */
  value?: string;
  /** A `FilterShowType` as a text. */
  show_type?: string;
  lowestVersion?: string;
  blackVersionlist?: readonly string[];
}

export interface BeautyUser {
  userId: string;
  clientVersion: string;
}

/** The version for that user; tells what settled it. Fails on a document without versions. */
export function chooseVersion(
  document: BeautyDocument,
  { userId, clientVersion }: BeautyUser,
  tell: (reason: string) => void,
): BeautyVersion {
  const versions = document[CONFIG];
  const first = versions[0];
  if (!first) throw new Error("no versions");
  const rule = document.configVersion.find(({ configName }) => configName === CONFIG);
  const named = (version: string | undefined) =>
    versions.find((each) => each.version === version) ?? first;
  const standard = named(rule?.version);
  tell(`choice default version: ${standard.version}`);

  const byUser = rule?.versionByUserId.findLast((each) => each.userId.map(String).includes(userId));
  if (byUser) {
    const chosen = named(byUser.version);
    tell(`by userId, useId: ${userId}, config version ${chosen.version}`);
    return chosen;
  }
  const byClient = rule?.versionByClientVersion.findLast(
    ({ client_version }) => client_version === clientVersion,
  );
  if (byClient) {
    const chosen = named(byClient.version);
    tell(`by client version, useId: ${userId}, config version ${chosen.version}`);
    return chosen;
  }
  for (const chosen of versions.toReversed()) {
    if (!chosen.client_version) continue;
    const { min_version, max_version } = chosen.client_version;
    const [least, below] = [min_version || "0.0.0", max_version || "999999"];
    if (!versionGte(clientVersion, least) || !versionLt(clientVersion, below)) continue;
    tell(
      `by client version range, min ~ max: ${least} ~ ${below}, config version ${chosen.version}, useid: ${userId}`,
    );
    return chosen;
  }
  return standard;
}
