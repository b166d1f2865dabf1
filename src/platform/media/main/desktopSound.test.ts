import { expect, test } from "vitest";

import { othersOn } from "#platform/media/main/desktopSound.ts";

/** As `pactl list sink-inputs` tells of it. */
const stream = (number: number, sink: number, name: string, more = "") => `Sink Input #${number}
	Driver: protocol-native.c
	Client: 2
	Sink: ${sink}
	Properties:
		application.name = "${name}"
${more}`;

test("of what the speakers play only other programs' sound is the desktop's", () => {
  const own = '\t\tworkbench.own = "1"\n';
  const list = [
    stream(7, 1, "Chromium", own),
    stream(12, 1, "Chromium"),
    stream(13, 2, "headphones"),
    stream(20, 1, "player"),
  ].join("\n");
  expect(othersOn("1", list)).toEqual(["12", "20"]);
  expect(othersOn("1", "")).toEqual([]);
});
