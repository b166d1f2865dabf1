import { shell } from "#platform/desktop/page/shell.ts";
import type { Device, DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { SteadySound } from "#platform/media/engine/sound/steadySound.ts";
import { MediaChannel } from "#platform/media/protocol.ts";

const TRY_AGAIN = 1000;

/** What other programs play on the speakers. */
export class DesktopSoundDevice implements Device {
  readonly #tools: DeviceTools;
  #end: (() => void) | undefined;

  constructor(tools: DeviceTools) {
    this.#tools = tools;
    tools.facts({ hasSound: true });
  }

  update({ source }: DeviceState): void {
    if (source.sound.device === "none") this.close();
    else this.#end ??= listen(this.#tools.mixer.strip(this.#tools.source).input);
  }

  close(): void {
    this.#end?.();
    this.#end = undefined;
  }
}

/** Until the returned function is called. */
function listen(output: AudioNode): () => void {
  const closed = new AbortController();
  const tryAgain = () => {
    if (!closed.signal.aborted) setTimeout(() => void open().catch(tryAgain), TRY_AGAIN);
  };
  const open = async () => {
    const address = String(await shell.call(MediaChannel.CAPTURE_ADDRESS));
    if (closed.signal.aborted) return;
    const line = new WebSocket(`${address}?sound`);
    line.binaryType = "arraybuffer";
    const streams = new Map<number, SteadySound>();
    line.addEventListener("message", ({ data }: MessageEvent<ArrayBuffer>) => {
      const number = new DataView(data).getUint32(0, true);
      const stream = streams.get(number) ?? new SteadySound(output);
      streams.set(number, stream);
      stream.play(new Float32Array(data, 4));
    });
    line.addEventListener("close", tryAgain);
    closed.signal.addEventListener("abort", () => line.close());
  };
  void open().catch(tryAgain);
  return () => closed.abort();
}
