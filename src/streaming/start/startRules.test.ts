import { expect, test } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { ResourceLevel } from "#streaming/sdk/resourceLevel.ts";
import { resourceLevelOf } from "#streaming/start/resourceLevel.ts";
import { streamAbilitiesOf } from "#streaming/start/streamAbilities.ts";
import { upcomingLives } from "#streaming/start/upcomingLives.ts";

const levels = {
  high: { min: 5, max: 6 },
  low: { min: 0, max: 1 },
  superWhiteUidList: [7],
  whiteUidList: ["8"],
  blackUidList: ["9"],
};

test.each([
  ["7", "1", false, ResourceLevel.E_RESOURCE_LEVEL_HIGHEST],
  ["8", "1", false, ResourceLevel.E_RESOURCE_LEVEL_HIGH],
  ["9", "3", false, ResourceLevel.E_RESOURCE_LEVEL_LOW],
  ["9", "3", true, ResourceLevel.E_RESOURCE_LEVEL_HIGH],
  ["1", "6", false, ResourceLevel.E_RESOURCE_LEVEL_HIGH],
  ["1", "1", false, ResourceLevel.E_RESOURCE_LEVEL_LOW],
  ["1", "3", false, ResourceLevel.E_RESOURCE_LEVEL_MIDDLE],
])("host %s of level %s, guaranteed %s", (id, anchorLevel, isGuaranteed, expected) => {
  expect(resourceLevelOf(levels, { id, anchorLevel, isGuaranteed })).toBe(expected);
});

const machine = {
  userId: "1",
  mainUserId: "",
  anchorLevel: "3",
  deviceId: "d",
  cpu: "AMD Ryzen 7",
  gpu: "NVIDIA GeForce",
  hasEncoder: true,
  power: 40,
};
const hardware = {
  refusedDevices: [],
  isForUser: false,
  isForLevel: false,
  byLevel: undefined,
  isShownToAll: true,
  adapters: ["geforce"],
};

test.each([
  [
    "strong enough",
    { "1080pConfig": { cpuPower: 40 } },
    {},
    { has1080: true, cpuEnableFor1080: true },
  ],
  [
    "listed by name",
    { "1080pConfig": { cpuPower: 90, cpuList: ["ryzen"] } },
    {},
    { has1080: true },
  ],
  [
    "by its adapter",
    { "1080pConfig": { cpuPower: 90 } },
    {},
    { has1080: true, gpuEnableFor1080: true },
  ],
  [
    "whose adapter is not trusted",
    { "1080pConfig": { cpuPower: 90 } },
    { refusedDevices: ["d"] },
    { has1080: false, showHwEncodeSwitch: false },
  ],
  [
    "of a host for whom it is settled",
    { "1080pConfig": { cpuPower: 90 }, "1080pNotJudgeCpuUids": [1] },
    { adapters: [] },
    { has1080: true, isFixed: true, cpuEnableFor1080: false },
  ],
])("1080p on a machine %s", (_, rules, changes, expected) => {
  expect(streamAbilitiesOf(machine, { ...hardware, ...changes }, rules)).toMatchObject(expected);
});

const minutes = (count: number) => count * 60_000;

test("a planned live waits ten minutes for its host", () => {
  const now = minutes(1000);
  const live = (roomStatus: LiveRoomStatus, ago: number) => ({
    roomStatus,
    appointmentTime: now - minutes(ago),
  });
  const lives = [
    live(LiveRoomStatus.READY, 9),
    live(LiveRoomStatus.READY, 10),
    live(LiveRoomStatus.OUTDATED, -60),
  ];
  expect(upcomingLives(lives, now)).toEqual([lives[0]]);
});
