import { holdsId } from "#common/remoteLists.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { StoreItem } from "#common/stores.ts";
import { isSameString, textOf } from "#common/text.ts";
import { versionGte } from "#common/version.ts";

export interface AnchorInfo {
  userId: string;
  mainUserId: string;
  anchorLevel: string;
}

/** What is kept of the host, and of the service's rules about encoding on his graphics adapter. */
export function anchorItems(
  { userId, mainUserId, anchorLevel }: AnchorInfo,
  rules: Readonly<Record<string, unknown>>,
): StoreItem[] {
  const values = {
    MAIN_USER_ID: mainUserId,
    ANCHOR_LEVEL: anchorLevel,
    OPEN_COLLECT_PERFORMANCE: isSameString(rules["openCollectPerformance"], true),
    BLACK_LIST_DEVICEID_FOR_HARDWARECODEC: rules["blackListDeviceidForHardwareCodec"],
    OPEN_PREFER_GPU_ENCODE_FOR_UID: holdsId(
      rules["whiteListUidForHardwareCodec"],
      userId,
      mainUserId,
    ),
    OPEN_PREFER_GPU_ENCODE_FOR_LEVEL_V1: versionGte(
      textOf(rules["anchorLevelForHardwareCodec_V1"]),
      anchorLevel,
    ),
    ANCHOR_LEVEL_GREATER_OR_EQUAL_FOR_HWCODEC_CONFIG:
      rules["anchorLevelGreaterOrEqualV4ForHardwareCodecConfig"],
    SOFTWARE_SWITCH_HWCODEC_CONFIG: rules["softwareSwitchHardwareCodecConfig"],
    GPU_LIST_FOR_HWCODEC: rules["gpuListForHardwareCodec"],
  } satisfies Partial<Record<keyof typeof StoreKey, unknown>>;
  return Object.entries(values).map(([name, value]) => ({
    key: StoreKey[name as keyof typeof values],
    value,
  }));
}
