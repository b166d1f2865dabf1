// Hands the blocks of tracks on to the mix. It has nothing else to do, so that a voice waits for nobody.
import type { SoundBlock } from "#platform/media/engine/sound/track/messages.ts";

addEventListener("message", ({ data, ports: [port] }: MessageEvent<ReadableStream<AudioData>>) => {
  if (port) void hand(data, port);
});

async function hand(sound: ReadableStream<AudioData>, port: MessagePort): Promise<void> {
  const reader = sound.getReader();
  for (;;) {
    const { value: block, done } = await reader.read();
    if (done) break;
    const { numberOfChannels, numberOfFrames, sampleRate: rate } = block;
    const sides = Array.from({ length: Math.min(2, numberOfChannels) }, (_, planeIndex) => {
      const side = new Float32Array(numberOfFrames);
      block.copyTo(side, { planeIndex, format: "f32-planar" });
      return side;
    });
    block.close();
    port.postMessage(
      { sides, rate } satisfies SoundBlock,
      sides.map(({ buffer }) => buffer),
    );
  }
  port.close();
}
