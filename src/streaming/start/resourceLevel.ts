import { holdsId, isWithin, type Range } from "#common/remoteLists.ts";
import { ResourceLevel } from "#streaming/sdk/resourceLevel.ts";

/** Which hosts get how much of the service's means. */
export interface ResourceLevelConfig {
  high?: Range;
  low?: Range;
  blackUidList?: readonly unknown[];
  whiteUidList?: readonly unknown[];
  superWhiteUidList?: readonly unknown[];
}

export function resourceLevelOf(
  config: ResourceLevelConfig | undefined,
  host: { id: string; anchorLevel: string; isGuaranteed: boolean },
): ResourceLevel {
  if (!config) return ResourceLevel.E_RESOURCE_LEVEL_LOW;
  const { id, isGuaranteed } = host;
  const level = Number(host.anchorLevel);
  if (holdsId(config.superWhiteUidList, id)) return ResourceLevel.E_RESOURCE_LEVEL_HIGHEST;
  if (isGuaranteed || holdsId(config.whiteUidList, id) || isWithin(config.high, level))
    return ResourceLevel.E_RESOURCE_LEVEL_HIGH;
  if (holdsId(config.blackUidList, id) || isWithin(config.low, level))
    return ResourceLevel.E_RESOURCE_LEVEL_LOW;
  return ResourceLevel.E_RESOURCE_LEVEL_MIDDLE;
}
