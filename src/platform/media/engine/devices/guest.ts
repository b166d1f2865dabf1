import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { feedOfGuest } from "#platform/media/engine/room/hosts.ts";
import { textSetting } from "#platform/media/programme/settingValues.ts";
import { GUEST_SETTING } from "#platform/media/protocol.ts";

/** Another host's picture, which comes over his connection; several sources may show it. */
export class GuestDevice implements Device {
  readonly #tools: DeviceTools;

  constructor(tools: DeviceTools) {
    this.#tools = tools;
  }

  update({ source }: DeviceState): void {
    const user = textSetting(source.settings[GUEST_SETTING]);
    this.#tools.showFeed(user === "" ? undefined : feedOfGuest(user));
  }

  close(): void {
    this.#tools.showFeed(undefined);
  }
}
