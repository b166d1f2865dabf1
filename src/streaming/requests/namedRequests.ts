import { isSameString } from "#common/text.ts";
import type { Font } from "#platform/media/protocol.ts";
import { installFonts } from "#streaming/direction/answers/textSources.ts";
import { sourceOf } from "#streaming/state/childMessage.ts";

/** What other windows ask the workbench and wait for. */
export const namedRequests: Readonly<Record<string, (...data: unknown[]) => unknown>> = {
  INSTALL_TEXT_FONT: (fonts) => installFonts(Array.isArray(fonts) ? (fonts as Font[]) : []),

  SWITCH_FILTER_SHARED_MEMORY(sourceId, filterId, enable) {
    const filter = sourceOf({ sourceId })?.filters.find(({ id }) => id === filterId);
    if (!filter) return undefined;
    const name = `SHAREDMEMORY##${filter.bridge.GetUUID()}`;
    const isOn = isSameString(enable, true);
    return { name, res: filter.bridge.SetFilterSharedMemoryEnable(3, isOn, name) };
  },
};
