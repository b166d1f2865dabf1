import { SourceType } from "#common/sources.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { openDesktopWindow } from "#platform/media/engine/devices/desktopWindow.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { openScreen } from "#platform/media/engine/devices/grabbedScreen.ts";
import type { SharedCaptures } from "#platform/media/engine/devices/sharedCaptures.ts";
import { isDesktopChoice } from "#platform/media/programme/desktopChoice.ts";
import type { Loss } from "#platform/media/programme/running.ts";
import { isOn, textSetting } from "#platform/media/programme/settingValues.ts";
import { CaptureStatus, MediaChannel } from "#platform/media/protocol.ts";

const losses: Readonly<Record<number, Loss>> = {
  [CaptureStatus.REFUSED]: "refused",
  [CaptureStatus.IMPOSSIBLE]: "impossible",
};

class NotSent extends Error {
  readonly loss: Loss;

  constructor(status: number) {
    super(`it is not sent: status ${status}`);
    this.loss = losses[status] ?? "closed";
  }
}

/** A screen or a window of another program. A window that was closed is shown again when it comes back. */
export class ScreenDevice implements Device {
  readonly #tools: DeviceTools;
  readonly #captures: SharedCaptures;
  #capture: { key: string; shown: string; end: () => void } | undefined;
  /** As it was told last. */
  #loss: Loss | "none" | undefined;

  constructor(tools: DeviceTools, captures: SharedCaptures) {
    this.#tools = tools;
    this.#captures = captures;
  }

  update({ source: { type, settings }, fps }: DeviceState): void {
    const isScreen = type === SourceType.DESKTOP_CAPTURE;
    const id = textSetting(settings[isScreen ? "monitor_id" : "window"]);
    const isDesktopWindow = !isScreen && isDesktopChoice(id);
    // which always comes with it, and would have to be picked anew
    const withPointer =
      isDesktopWindow || settings["cursor"] === undefined || isOn(settings["cursor"]);
    const shown = `${isScreen ? "screen" : "window"} ${id}`;
    const key = `${shown}${withPointer ? "" : " without pointer"}`;
    if (this.#capture?.key === key) return;
    // taken in another way: viewers see its last picture meanwhile
    if (this.#capture?.shown !== shown) {
      this.#tools.showFeed(undefined);
      this.#tell("none");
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
          this.#tell("none");
        },
        failed: (error) => {
          this.#tools.showFeed(undefined);
          // one that the desktop shares has no other end than the host's word
          this.#tell(
            error instanceof NotSent ? error.loss : isDesktopChoice(id) ? "refused" : "closed",
          );
          console.warn(`[engine] ${key} cannot be captured`, error);
        },
      },
    );
    this.#capture = { key, shown, end };
  }

  /** Tries go on, and say the same every time. */
  #tell(loss: Loss | "none"): void {
    if (loss === this.#loss) return;
    this.#tools.facts(loss === "none" ? { isLost: false } : { isLost: true, loss });
    this.#loss = loss;
  }

  close(): void {
    this.#capture?.end();
    this.#capture = undefined;
    this.#tools.showFeed(undefined);
  }
}

async function grabbed(wish: Record<string, string>): Promise<MediaStream> {
  const address = String(await shell.call(MediaChannel.CAPTURE_ADDRESS));
  const { status, body } = await fetch(`${address}?${new URLSearchParams(wish)}`);
  if (status === CaptureStatus.ASK_DESKTOP) return openDesktopWindow(Number(wish["fps"]));
  if (status !== 200 || !body) throw new NotSent(status);
  return openScreen(body);
}
