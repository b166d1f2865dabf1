import type { GrayRuleContext } from "#common/grayRule.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { type ConfigItem, itemFor } from "#renderer/remote/configItem.ts";
import { getGrayRuleContext } from "#renderer/remote/grayRuleContext.ts";

/** What an item says to this user; nothing when it says nothing to him or cannot be read. */
export function parseToConfigItem(
  item: ConfigItem,
  context: GrayRuleContext = getGrayRuleContext(),
): ReturnType<typeof itemFor> {
  try {
    return itemFor(item, context);
  } catch (error) {
    rendererLogger.info("parseToConfigItem error: ", error);
    return undefined;
  }
}

/** Which of the crowds that the items name this user belongs to; empty when the service does not tell. */
export async function collectZirraCrowdsFromConfigs(
  items: readonly ConfigItem[],
): Promise<Readonly<Record<string, unknown>>> {
  try {
    const named = items.flatMap(({ zirraCrowds = [], banZirraCrowds = [] }) => [
      ...zirraCrowds,
      ...banZirraCrowds,
    ]);
    const crowds = [...new Set(named)];
    return crowds.length > 0 ? await liveConfigApi.queryZirraCrowds(crowds) : {};
  } catch (error) {
    rendererLogger.error("checkZirraCrowds error:", error);
    return {};
  }
}
