// Writes what a microphone hears to a pipe: a beep that begins with every second one of the machine's clock.
import { constants, openSync, writeSync } from "node:fs";

const RATE = 48_000;
const [EVERY, LASTS, TONE] = [2000, 100, 1000];

const file = openSync(process.argv[2], constants.O_RDWR | constants.O_NONBLOCK);
const begin = Date.now();
const clock = performance.now();
let written = 0;
setInterval(() => {
  const due = Math.floor(((performance.now() - clock) * RATE) / 1000);
  const samples = Int16Array.from({ length: due - written }, (_, index) => {
    const time = begin + ((written + index) * 1000) / RATE;
    return time % EVERY < LASTS ? 12_000 * Math.sin((2 * Math.PI * TONE * time) / 1000) : 0;
  });
  written = due;
  try {
    if (samples.length > 0) writeSync(file, new Uint8Array(samples.buffer));
  } catch {
    // full: nobody listens
  }
}, 5);
