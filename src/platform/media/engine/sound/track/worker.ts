// Hands the blocks of tracks on to the mix. It has nothing else to do, so that a voice waits for nobody.
import type { SoundBlock } from "#platform/media/engine/sound/track/messages.ts";

addEventListener("message", ({ data, ports: [port] }: MessageEvent<ReadableStream<AudioData>>) => {
  if (port) void hand(data, port);
});

/** Seconds. The mix takes more at once, and each message costs two threads some work. */
const AT_ONCE = 0.018;

async function hand(sound: ReadableStream<AudioData>, port: MessagePort): Promise<void> {
  const reader = sound.getReader();
  let waiting: AudioData[] = [];
  for (;;) {
    const { value: block, done } = await reader.read();
    if (done) break;
    waiting.push(block);
    const { numberOfChannels, sampleRate: rate } = block;
    const length = waiting.reduce((sum, { numberOfFrames }) => sum + numberOfFrames, 0);
    if (length < AT_ONCE * rate) continue;
    const sides = Array.from({ length: Math.min(2, numberOfChannels) }, (_, planeIndex) => {
      const side = new Float32Array(length);
      let at = 0;
      for (const each of waiting) {
        each.copyTo(side.subarray(at), { planeIndex, format: "f32-planar" });
        at += each.numberOfFrames;
      }
      return side;
    });
    for (const each of waiting) each.close();
    waiting = [];
    port.postMessage(
      { sides, rate } satisfies SoundBlock,
      sides.map(({ buffer }) => buffer),
    );
  }
  port.close();
}
