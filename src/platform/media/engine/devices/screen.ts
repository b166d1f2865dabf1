import { SourceType } from "#common/sources.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { openScreen } from "#platform/media/engine/devices/grabbedScreen.ts";
import type { SharedCaptures } from "#platform/media/engine/devices/sharedCaptures.ts";
import { isOn, textSetting } from "#platform/media/programme/settingValues.ts";
import { MediaChannel } from "#platform/media/protocol.ts";

/** A screen or a window of another program. A window that was closed is shown again when it comes back. */
export class ScreenDevice implements Device {
  readonly #tools: DeviceTools;
  readonly #captures: SharedCaptures;
  #capture: { key: string; shown: string; end: () => void } | undefined;
  #isLost: boolean | undefined;

  constructor(tools: DeviceTools, captures: SharedCaptures) {
    this.#tools = tools;
    this.#captures = captures;
  }

  update({ source: { type, settings }, fps }: DeviceState): void {
    const isScreen = type === SourceType.DESKTOP_CAPTURE;
    const id = textSetting(settings[isScreen ? "monitor_id" : "window"]);
    const withPointer = settings["cursor"] === undefined || isOn(settings["cursor"]);
    const shown = `${isScreen ? "screen" : "window"} ${id}`;
    const key = `${shown}${withPointer ? "" : " without pointer"}`;
    if (this.#capture?.key === key) return;
    // taken in another way: viewers see its last picture meanwhile
    if (this.#capture?.shown !== shown) {
      this.#tools.showFeed(undefined);
      this.#tell(false);
    }
    this.#capture?.end();
    this.#capture = undefined;
    const isChosen = isScreen ? settings["monitor_id"] !== "" : id !== "";
    if (!isChosen) return; // nothing is shown that the host has not pointed at
    const wish = { id, fps: String(fps), pointer: String(withPointer) };
    const open = () => grabbed(isScreen ? wish : { ...wish, window: "" });
    const end = this.#captures.use(
      { key, open },
      {
        started: () => {
          this.#tools.showFeed(key);
          this.#tell(false);
        },
        failed: (error) => {
          this.#tools.showFeed(undefined);
          this.#tell(true);
          console.warn(`[engine] ${key} cannot be captured`, error);
        },
      },
    );
    this.#capture = { key, shown, end };
  }

  /** Tries go on, and say the same every time. */
  #tell(isLost: boolean): void {
    if (isLost !== this.#isLost) this.#tools.facts({ isLost });
    this.#isLost = isLost;
  }

  close(): void {
    this.#capture?.end();
    this.#capture = undefined;
    this.#tools.showFeed(undefined);
  }
}

async function grabbed(wish: Record<string, string>): Promise<MediaStream> {
  const address = String(await shell.call(MediaChannel.CAPTURE_ADDRESS));
  return openScreen(`${address}?${new URLSearchParams(wish)}`);
}
