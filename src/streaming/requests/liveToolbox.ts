import type { ToolGroup } from "#gateway/protocol/pageModule.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { ModuleClient } from "#renderer/remote/moduleClient.ts";

/** The way to the toolbox that the workbench shows. */
export const liveToolbox = new ModuleClient();

/** Its tools for other windows; none while it is not there. */
export async function liveTools(): Promise<{ name: string; id: string }[]> {
  try {
    const groups = (await liveToolbox.request("GET_TOOLS_LIST")) as readonly ToolGroup[];
    return groups.flatMap(({ tools }) => tools.map(({ title, id }) => ({ name: title, id })));
  } catch (error) {
    rendererLogger.info("[toolbox]no tools", error);
    return [];
  }
}

/** Whether it has opened. */
export async function openTool(id: unknown): Promise<boolean> {
  try {
    await liveToolbox.request("OPEN_TOOL", id);
    return true;
  } catch (error) {
    rendererLogger.error("openWindow error: ", error);
    return false;
  }
}
