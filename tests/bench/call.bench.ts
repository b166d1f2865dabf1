import { setTimeout as sleep } from "node:timers/promises";

import { afterAll, beforeAll, test } from "vitest";

import { LinkMicRoomMode, LinkMicType } from "#common/linkmic.ts";

import { type ProbeStudio, startProbeStudio } from "../media/probeStudio.ts";
import { cpuTimeOf } from "./cpuTime.ts";
import { hold, median, note } from "./figure.ts";

/** What other hosts on top of a live cost, as a part of a core at 25 pictures a second. */
const TURNS = 3;
const SECONDS = 6;
const SETTLING = 4000;
let studio: ProbeStudio;
let word: number;

beforeAll(async () => {
  studio = await startProbeStudio();
  await studio.showCamera();
  ({ word } = await studio.goLive());
});
afterAll(() => studio?.stop());

const received = async () =>
  (await studio.pushes()).reduce((sum, { pictures }) => sum + pictures, 0);

/** CPU seconds for a second of 25 pictures, and how many of them viewers miss; the guests are the service's. */
async function measure(): Promise<{ cost: number; missing: number }> {
  const before = await received();
  const start = performance.now();
  const others = /localservice|Xvfb|openbox|video_capture/;
  const seconds = await cpuTimeOf(() => sleep(SECONDS * 1000), others);
  const pictures = (await received()) - before;
  const missing = 25 - (1000 * pictures) / (performance.now() - start);
  return { cost: (seconds * 25) / pictures, missing };
}

test.each([
  ["call with one host", 1, 0.4],
  ["call with three hosts", 3, 0.5],
])("%s", async (name, count, bound) => {
  const guests: { name: string; id: string }[] = [];
  while (guests.length < count) guests.push(await studio.service.control("addGuest", {}));
  const [alone, more, missing]: [number[], number[], number[]] = [[], [], []];
  for (let turn = 0; turn < TURNS; turn++) {
    const { cost: plain } = await measure();
    alone.push(plain);
    const several = { type: LinkMicType.BB_MULTI, mode: LinkMicRoomMode.MULTI_HOST };
    const two = { type: LinkMicType.BB, mode: LinkMicRoomMode.SIDE_BY_SIDED };
    const kind = count > 1 ? several : two;
    await studio.ask("linkMic", { do: "open", ...kind, config: "{}", word });
    for (const [toSeatNumber, { id }] of guests.entries())
      await studio.ask("linkMic", { do: "invite", user: id, record: { toSeatNumber }, word });
    await sleep(SETTLING + 2000); // they think before they answer
    const inCall = await measure();
    more.push(inCall.cost - plain);
    missing.push(inCall.missing);
    note(
      `${name}: ${plain.toFixed(2)} of a core alone, ${more.at(-1)?.toFixed(2)} more in the call`,
    );
    await studio.ask("linkMic", { do: "leave" });
    await sleep(1000);
  }
  for (const guest of guests) await studio.service.control("removeGuest", { guest: guest.name });
  hold({ name, value: median(more), bound, unit: "of a core on top" });
  const lost = { value: median(missing), bound: 1, unit: "of 25 pictures missing" };
  hold({ name: `${name}, what viewers get`, ...lost });
  const [first = Number.NaN, ...later] = alone;
  const left = median(later) - first;
  hold({ name: `${name}, once it is over`, value: left, bound: 0.08, unit: "of a core left" });
});
