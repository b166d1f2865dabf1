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
  return [
    { key: StoreKey.MAIN_USER_ID, value: mainUserId },
    { key: StoreKey.ANCHOR_LEVEL, value: anchorLevel },
    {
      key: StoreKey.OPEN_COLLECT_PERFORMANCE,
      value: isSameString(rules["openCollectPerformance"], true),
    },
    {
      key: StoreKey.BLACK_LIST_DEVICEID_FOR_HARDWARECODEC,
      value: rules["blackListDeviceidForHardwareCodec"],
    },
    {
      key: StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_UID,
      value: holdsId(rules["whiteListUidForHardwareCodec"], userId, mainUserId),
    },
    {
      key: StoreKey.OPEN_PREFER_GPU_ENCODE_FOR_LEVEL_V1,
      value: versionGte(textOf(rules["anchorLevelForHardwareCodec_V1"]), anchorLevel),
    },
    {
      key: StoreKey.ANCHOR_LEVEL_GREATER_OR_EQUAL_FOR_HWCODEC_CONFIG,
      value: rules["anchorLevelGreaterOrEqualV4ForHardwareCodecConfig"],
    },
    {
      key: StoreKey.SOFTWARE_SWITCH_HWCODEC_CONFIG,
      value: rules["softwareSwitchHardwareCodecConfig"],
    },
    { key: StoreKey.GPU_LIST_FOR_HWCODEC, value: rules["gpuListForHardwareCodec"] },
  ];
}
