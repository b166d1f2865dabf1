import type { WindowType } from "#common/windowType.ts";
import { localStore } from "#renderer/base/stores.ts";

/** How the host has set a panel of the live room, docked or in its own window. */
export interface PanelLook {
  opacity?: number;
  fontScale?: number;
  [setting: string]: unknown;
}

export const panelLook = (panel: WindowType): PanelLook => localStore.get<PanelLook>(panel) ?? {};

/** What can travel to another window or into the store. */
export const withoutFunctions = (params: object): object =>
  JSON.parse(JSON.stringify(params)) as object;
