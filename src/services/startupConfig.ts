import { StoreKey } from "#common/storeKey.ts";
import type { StoreItem } from "#common/stores.ts";
import { isSameString } from "#common/text.ts";

/**
 * What the document that every start begins with puts into the default store. Without a document the
 * defaults are stored, but whether the support process runs stays as it was.
 */
export function startupConfigItems(
  document: Readonly<Record<string, unknown>> = {},
  userId: string,
): StoreItem[] {
  const items: StoreItem[] = [
    {
      key: StoreKey.ENABLE_CLIENT_UPDATE,
      value: isSameString(document["enableClientUpdate"], true),
    },
    { key: StoreKey.LOG_LIMIT_SIZE, value: numberOr(document["logFileLimitSizeByKB"], 102_400) },
    {
      key: StoreKey.VIRTUAL_CAMERA_LIMIT_LEVEL,
      value: numberOr(document["virtualCameraLimitLevel"], 6),
    },
    {
      key: StoreKey.SYNCHRON_SCENE_FILE_MAX_SIZE,
      value: numberOr(document["syncronSceneUploadFileSize"], 204_800),
    },
    {
      key: StoreKey.START_STREAM_ERROR_NUM_LIMIT,
      value: numberOr(document["startStreamErrorNumLimit"], 3),
    },
    { key: StoreKey.RESOURCE_LEVEL_CONFIG, value: document["resourceLevelConfig"] },
    { key: StoreKey.ZBT_STREAM_SUCCESS_RATE_CONFIG, value: document["zbtStreamSuccessRateConfig"] },
  ];
  const support = document["enableSupportProcess"] as Partial<SupportRule> | undefined;
  if (support && isWhole(support))
    items.push({ key: StoreKey.ENABLE_SUPPORT_SERVER, value: runsSupport(support, userId) });
  return items;
}

/** The service may send a number as text. */
function numberOr(value: unknown, otherwise: number): number {
  const number = Number(value ?? otherwise);
  return Number.isNaN(number) ? otherwise : number;
}

interface SupportRule {
  whiteList: readonly string[];
  blackList: readonly string[];
  enable?: unknown;
}

/** Half a rule says nothing of this host. */
const isWhole = (rule: Partial<SupportRule>): rule is SupportRule =>
  rule.whiteList !== undefined && rule.blackList !== undefined;

function runsSupport({ whiteList, blackList, enable }: SupportRule, userId: string): boolean {
  if (blackList.includes(userId)) return false;
  return whiteList.includes(userId) || isSameString(enable, true);
}
