/*
 * Checks that the setting against virtual cameras takes a source out of use without touching the
 * scenes. Two cameras go into one scene, and activityOf is asked with the setting on and then off
 * again.
 */
import { expect, test } from "vitest";

import { SourceType } from "#common/sources.ts";
import { activityOf } from "#platform/media/engine/devices/activity.ts";
import { applyCommands, type Command } from "#platform/media/programme/commands.ts";
import { emptyProgramme } from "#platform/media/programme/programme.ts";
import { WITHOUT_VIRTUAL_CAMERAS } from "#platform/media/protocol.ts";

const camera = (uuid: string, device: string): Command[] => [
  {
    do: "createSource",
    uuid,
    type: SourceType.CAMERA,
    name: uuid,
    settings: { video_device_id: device },
  },
  { do: "addItem", scene: "S", source: uuid },
];

const limit = (value: string): Command => ({
  do: "setValue",
  key: WITHOUT_VIRTUAL_CAMERAS,
  value,
});

test("a virtual camera gives no picture while the host may not use it, and keeps its place", () => {
  const free = applyCommands(emptyProgramme, [
    { do: "createScene", uuid: "S", name: "one" },
    { do: "setCurrentScene", scene: "S" },
    ...camera("real", "HD Webcam:1"),
    ...camera("virtual", "OBS Virtual Camera:2"),
  ]);
  const limited = applyCommands(free, [limit("true")]);
  // The source is withheld only when the activity is worked out, so its item still stands in the
  // scene.
  expect(limited.scenes).toEqual(free.scenes);
  expect(activityOf(limited).inUse).toContain("real");
  expect(activityOf(limited).inUse).not.toContain("virtual");
  // Built on the limited programme: no item is added again, yet the camera is back.
  expect(activityOf(applyCommands(limited, [limit("false")])).inUse).toContain("virtual");
});
