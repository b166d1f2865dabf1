import { afterEach, beforeEach, expect, test, vi } from "vitest";

import { SteadySound } from "#platform/media/engine/sound/steadySound.ts";

const sampleRate = 48_000;
/** In seconds. */
const PIECE = 0.02;

const context = { sampleRate, currentTime: 0, state: "running" };
let sound: SteadySound;
/** How much later than it came the last piece is heard. */
let late = 0;

beforeEach(() => {
  vi.stubGlobal(
    "AudioBuffer",
    class {
      getChannelData = () => new Float32Array(sampleRate);
    },
  );
  vi.stubGlobal(
    "AudioBufferSourceNode",
    class {
      connect() {}
      start(time: number) {
        late = time - context.currentTime;
      }
    },
  );
  sound = new SteadySound({ context } as unknown as AudioNode);
});
afterEach(() => vi.unstubAllGlobals());

function come(seconds: number, isAtOnce = false): void {
  for (let time = 0; time < seconds; time += PIECE) {
    if (!isAtOnce) context.currentTime += PIECE;
    sound.play(new Float32Array(2 * PIECE * sampleRate));
  }
}

test("what was held up for a second is heard in time again within a minute", () => {
  come(2);
  expect(late).toBeLessThan(0.2);
  context.currentTime += 1;
  come(1, true);
  expect(late).toBeGreaterThan(0.5);
  come(60);
  expect(late).toBeLessThan(0.25);
});
