import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { Diagnosis } from "#platform/media/main/diagnosis/diagnosis.ts";
import type { Examined } from "#platform/media/main/diagnosis/measured.ts";
import type { Session } from "#platform/media/main/session.ts";
import { applyCommand, type Command } from "#platform/media/programme/commands.ts";
import { emptyProgramme } from "#platform/media/programme/programme.ts";
import type { EngineRequest } from "#platform/media/protocol.ts";

const added = (uuid: string, type: SourceType): Command[] => [
  { do: "createSource", uuid, type, name: uuid },
  { do: "addItem", scene: "scene", source: uuid },
];
/**
 * A command that yields nothing leaves the programme as it was.
 */
const programmeOf = (...commands: Command[]) =>
  commands.reduce((before, command) => applyCommand(before, command) ?? before, emptyProgramme);
const both: Command[] = [
  { do: "createScene", uuid: "scene", name: "one" },
  { do: "setCurrentScene", scene: "scene" },
  ...added("camera", SourceType.CAMERA),
  ...added("microphone", SourceType.AUDIO_INPUT),
];

test("a camera and a microphone that the host takes away while they are watched are neither black nor silent", async () => {
  const session = {
    programme: programmeOf(...both),
    running: { sources: {} },
    request: async ({ ask }: EngineRequest) => {
      // Changed before the answer is given: the camera was already chosen for the look, but
      // isThere reads the programme afterwards and no longer finds it. Built anew from the start,
      // so a second request ends in the same programme.
      session.programme = programmeOf(
        ...both,
        { do: "removeItem", scene: "scene", source: "camera" },
        { do: "removeItem", scene: "scene", source: "microphone" },
      );
      // Zero size would count against a camera still in the scene.
      return ask === "look" ? { camera: { width: 0, height: 0, fps: 0, isStill: false } } : {};
    },
  };
  const examined = {
    session: session as unknown as Session,
    statistics: () => ({}),
    playedFor: async (film: string) => film,
    log: () => {},
  } as unknown as Examined;
  const found = await new Diagnosis(examined).ofLive();
  expect(found.flatMap(({ data }) => data?.args?.names ?? [])).toEqual(["麦克风"]); // the default one is dead
});
