import type { PanelLook } from "#common/storedValues.ts";
import type { SettingOf } from "#common/stores.ts";
import type { WindowType } from "#common/windowType.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Windows that are no panel of the live room have no look. */
const keyOf = (panel: WindowType) => panel as SettingOf<PanelLook>;

export const panelLook = (panel: WindowType): PanelLook => localStore.get(keyOf(panel)) ?? {};

/** Docked or not, a panel looks as the host has set it. */
export function keepPanelLook(panel: WindowType, params: object): void {
  localStore.set(keyOf(panel), { ...panelLook(panel), ...params });
}

/** What can travel to another window or into the store. */
export const withoutFunctions = (params: object): object =>
  JSON.parse(JSON.stringify(params)) as object;
