/*
 * Checks where windows open, by running real rows of the window table through planPlace,
 * hostedPageRow and besideOthers with made-up screens and pictures. Tables of cases come first,
 * each run against one function alone. Later tests chain them: planPlace gives a size and a wished
 * place, besideOthers moves it clear of the picture and of the windows opened before, and the
 * shared areas are measured. The expected numbers follow from the constants in planWindow.ts, such
 * as the gap of 12 and the head of 48, so a change there moves them.
 */
import { describe, expect, test } from "vitest";

import { WindowType } from "#common/windowType.ts";
import type { Rectangle } from "#platform/desktop/main/contract.ts";
import { keptWithin, sharedArea } from "#platform/desktop/main/rectangles.ts";
import { hostedPageRow } from "#shell/windows/hostedPage.ts";
import { besideOthers, planPlace } from "#shell/windows/planWindow.ts";
import { type Desk, type PageData, windowTable } from "#shell/windows/windowTable.ts";

const screen = { x: 0, y: 0, width: 1920, height: 1040 };
const workbench = { x: 100, y: 50, width: 1440, height: 900 };
/**
 * Without changes there is neither a workbench nor a picture, so planPlace centres on the screen
 * or gives no place at all.
 */
const desk = (changes: Partial<Desk> = {}): Desk => ({
  screen,
  workbench: undefined,
  // Answers the same for every point, so a test with another screen must replace this as well as
  // the screen.
  workAreaAt: () => screen,
  smallWindows: false,
  places: {},
  ...changes,
});

// Sizes that get the margin come out 10 larger than asked: a height of 700 becomes 710. Beside the
// picture, x is its right edge plus the gap, 600 + 400 + 12 = 1012. Where that would be 1812, a
// window 460 wide is drawn back to 1460, so that it ends at 1920.
test.each<[string, WindowType, PageData, Partial<Desk>, object]>([
  [
    "with the margin on each side",
    WindowType.LOGIN,
    { displayType: "card" },
    {},
    { width: 890, height: 550, minWidth: 310, minHeight: 410 },
  ],
  ["as small as the workbench can be", WindowType.LOGIN, {}, {}, { width: 1450, height: 910 }],
  [
    "exactly as large as its page, over the screen's middle",
    WindowType.FILTER_EDIT,
    {},
    {},
    { width: 800, height: 600, x: 560, y: 220 },
  ],
  [
    "over the workbench's middle",
    WindowType.GLOBAL_STREAM_SETTING,
    {},
    { workbench },
    { width: 560, height: 329, x: 540, y: 336 },
  ],
  [
    "beside the picture that it changes",
    WindowType.FILTER_EDIT,
    {},
    { workbench, places: { pictures: { x: 600, y: 150, width: 400, height: 700 } } },
    { x: 1012, y: 150 },
  ],
  [
    "beside the picture, as far as the screen lets it",
    WindowType.TRANSFORM_EDITOR,
    {},
    { workbench, places: { pictures: { x: 600, y: 800, width: 1200, height: 200 } } },
    { x: 1460, y: 630 },
  ],
  [
    "at the screen's edge beside the workbench, nothing of it outside",
    WindowType.COMMENT_PAGE,
    {},
    { workbench },
    { width: 370, height: 810, x: 1550, y: 150 },
  ],
  [
    "where its page asks for it",
    WindowType.REWARD_RANK,
    { height: 700, "pos-x": 300, "pos-y": 10 },
    {},
    { height: 710, x: 300, y: 10 },
  ],
  [
    "as large as its page asks, never below its least",
    WindowType.SOURCE_EDIT,
    { size: { width: 100, height: 538 } },
    {},
    { width: 580, height: 548, minWidth: 580, minHeight: 90 },
  ],
  [
    "small where the host wishes small windows",
    WindowType.SOURCE_EDIT,
    { size: { width: "?", height: -1 } },
    { smallWindows: true },
    { width: 620, height: 430, minWidth: 360, minHeight: 310 },
  ],
  [
    "hung on the point it was called from",
    WindowType.AI_COPILOT,
    { position: { x: 800, y: 95 } },
    {},
    { width: 410, height: 847, x: 600, y: 95 },
  ],
])("a window opens %s", (_how, type, data, changes, expected) => {
  // Compares just the fields that a case names, so a case may leave out the minimum or the place.
  expect(planPlace(windowTable[type]!, data, desk(changes))).toMatchObject(expected);
});

const selector = "https://m.example.org/brivo/ovra-commodity-selector";
const list = "https://m.example.org/brivo/ovra-commodity-list?liveId=1";
/**
 * The inner address travels as JSON in one query parameter; the encoding keeps its quotes and its
 * own query from being read as part of the outer address.
 */
const framed = `${selector}?a=1&pageInfo=${encodeURIComponent(JSON.stringify({ url: list }))}`;

test.each([
  [
    "a page",
    { url: "https://m.example.org/feedback" },
    undefined,
    { parent: { type: WindowType.STREAMING }, modal: undefined },
  ],
  ["the list of goods", { url: list }, undefined, { modal: undefined }],
  ["a selector", { url: selector }, undefined, { parent: { type: WindowType.STREAMING } }],
  [
    "a selector over the open list",
    { url: selector },
    list,
    {
      parent: { type: WindowType.IFRAME_MODAL, selector: { url: list } },
      modal: true,
    },
  ],
  ["a page within a page", { url: framed }, undefined, { size: { width: 800, height: 570 } }],
  [
    "a page without a window's head",
    { url: list, transparent: true, disableCustomHeader: true },
    undefined,
    { size: { width: 300, height: 400 }, modal: true, resizable: false },
  ],
])("the window of %s", (_what, data, openList, expected) => {
  // toMatchObject wants an expected key to exist even where its value is undefined. The two
  // defaults provide that, and the row's own values, spread later, replace them.
  expect({ parent: undefined, modal: undefined, ...hostedPageRow(data, openList) }).toMatchObject(
    expected,
  );
});

const tool = { width: 500, height: 600 };
// The free middle is (1920 - 500) / 2 = 710 and (1040 - 600) / 2 = 220. The mere edge is 50 by
// 600, exactly a tenth of the tool, which is still allowed. With the middle taken, 1222 and 198
// are equally far, and the right one wins because it is listed first and the sort is stable.
test.each<[string, readonly Rectangle[], object]>([
  ["in the middle while that is free", [], { x: 710, y: 220 }],
  ["over a mere edge of another", [{ x: 0, y: 0, width: 760, height: 1000 }], { x: 710, y: 220 }],
  ["beside one in the middle", [{ x: 710, y: 220, ...tool }], { x: 1222, y: 220 }],
  [
    "at the other side of two",
    [
      { x: 710, y: 220, ...tool },
      { x: 1222, y: 220, ...tool },
    ],
    { x: 198, y: 220 },
  ],
  [
    "a head lower where there is no room beside another, in no corner",
    [{ x: 300, y: 220, width: 1320, height: 700 }],
    { x: 710, y: 268 },
  ],
])("a tool window opens %s", (_where, others, expected) => {
  expect(besideOthers(tool, { others }, screen)).toEqual(expected);
});

const picture = { x: 783, y: 210, width: 353, height: 627 };
const beside = { x: 1148, y: 220 };
// The picture adds columns but no rows to the places tried, hence no case expects one above or
// below it. At x 1420 the tool hides 83 by 600 of the picture, about 0.22 of it, which the
// concession of 0.25 lets through.
test.each<[string, Rectangle, readonly Rectangle[], object]>([
  ["beside the picture", picture, [], beside],
  ["at its side also where above or below is nearer", { ...picture, height: 250 }, [], beside],
  ["at its other side", picture, [{ ...beside, ...tool }], { x: 271, y: 220 }],
  [
    "there also where the place over its upper edge is nearer",
    { ...picture, y: 500, height: 500 },
    [{ ...beside, ...tool }],
    { x: 271, y: 220 },
  ],
  [
    "over an edge of it where the screen has no more room",
    { ...picture, x: 1150 },
    [{ x: 0, y: 0, width: 1100, height: 1000 }],
    { x: 1420, y: 220 },
  ],
  [
    "over another one's lower part rather than over the picture",
    picture,
    [
      { ...beside, ...tool },
      { x: 271, y: 220, ...tool },
    ],
    { x: 1148, y: 268 },
  ],
  [
    "over a picture that leaves no room",
    { x: 200, y: 60, width: 1520, height: 860 },
    [],
    { x: 710, y: 220 },
  ],
])("a tool window opens %s", (_where, shown, others, expected) => {
  expect(besideOthers(tool, { picture: shown, others }, screen)).toEqual(expected);
});

test("windows that change the picture leave it free, and each other, as far as there is room", () => {
  const sizes = [
    WindowType.TRANSFORM_EDITOR,
    WindowType.INTERACT_MATERIAL,
    WindowType.MATTING_EDIT,
  ].map((type) =>
    planPlace(windowTable[type]!, {}, desk({ workbench, places: { pictures: picture } })),
  );
  const open: Rectangle[] = [];
  for (const { width, height, x = 0, y = 0 } of sizes) {
    const wished = { x, y, width, height };
    // Each window is placed against those already open, so the order of the types matters. The
    // list is read before the new window is pushed and never contains the window being placed.
    open.push({ ...wished, ...besideOthers(wished, { picture, others: open }, screen) });
  }
  // Takes each pair once, the picture with every window and the windows with one another.
  const shared = [picture, ...open].flatMap((one, index, all) =>
    all.slice(index + 1).map((other) => sharedArea(one, other)),
  );
  expect(Math.max(...shared)).toBeLessThan(20_000);
  const wide = { x: 0, y: 100, width: 1900, height: 800 };
  const last = besideOthers(open[0]!, { picture: wide, others: open }, screen);
  // keptWithin leaves a place alone that already lies inside, so equality shows that the fallback
  // did not leave the screen.
  expect(keptWithin(screen, { ...open[0]!, ...last })).toEqual(last);
});

test("on a full screen a tool window still opens within it", () => {
  // The first one contains every possible place, so its covered share is always 1; a place passes
  // by standing at least 48 below its top.
  const others = [{ ...screen }, { x: 700, y: 200, ...tool }];
  const { x, y } = besideOthers(tool, { others }, screen);
  expect(keptWithin(screen, { x, y, ...tool })).toEqual({ x, y });
});

describe("on a small screen, in the middle of a live", () => {
  const small = { x: 0, y: 0, width: 1366, height: 768 };
  const places = {
    pictures: { x: 544, y: 122, width: 278, height: 491 },
    scenes: { x: 0, y: 45, width: 300, height: 342 },
    profile: { x: 300, y: 45, width: 766, height: 64 },
    footer: { x: 300, y: 660, width: 766, height: 72 },
  };
  const deskOnAir = desk({ screen: small, workbench: small, workAreaAt: () => small, places });
  // The order counts: besideOthers gives up the last first, here the profile, and holds on to the
  // footer longest.
  const needed = [places.footer, places.scenes, places.profile];

  function open(types: readonly WindowType[]): Rectangle[] {
    const others: Rectangle[] = [];
    for (const type of types) {
      // A type without a row in the table is opened as the hosted list of goods.
      const row = windowTable[type] ?? hostedPageRow({ url: list }, undefined);
      const place = planPlace(row, {}, deskOnAir);
      const surroundings = { picture: places.pictures, needed, others };
      others.push({ ...place, ...besideOthers(place, surroundings, small) });
    }
    return others;
  }

  // Doubly nested because test.each spreads the outer array into arguments; the inner one is the
  // list of types, in opening order.
  test.each([
    [[WindowType.IFRAME_MODAL]],
    [[WindowType.AI_COPILOT]],
    [[WindowType.COMMENT_PAGE]],
    [[WindowType.TRANSFORM_EDITOR, WindowType.INTERACT_MATERIAL]],
    [[WindowType.LIVE_RECORDER, WindowType.AUDIO_PLAYOUT, WindowType.AUDIO_PLAYER]],
    [[WindowType.IFRAME_MODAL, WindowType.VOLCONTROL_DETAIL]],
    [[WindowType.IFRAME_MODAL, WindowType.AI_DECORATE]],
    [[WindowType.IFRAME_MODAL, WindowType.GREEM_MATERIAL]],
  ])("%s leave free what the host needs", (types) => {
    for (const window of open(types))
      for (const one of [places.pictures, ...needed])
        expect(sharedArea(window, one)).toBeLessThan(0.1 * one.width * one.height);
  });

  // Between the profile's lower edge at 109 and the footer at 660 there are 551, too few for a
  // height of 650. The profile is therefore given up, while footer and scenes stay clear.
  test("a window that is too high for that hides rather which live it is than how to end it", () => {
    const high = { width: 530, height: 650 };
    const place = besideOthers(high, { picture: places.pictures, needed }, small);
    expect(sharedArea({ ...place, ...high }, places.footer)).toBe(0);
    expect(sharedArea({ ...place, ...high }, places.scenes)).toBe(0);
  });

  // The width is what remains right of the picture: 1366 - 544 - 278 - 12 = 532, or 304 for the
  // wide ones. The height is 660 - 45 - 64 - 48 = 503 in both.
  test.each([
    ["an upright picture", places.pictures, { width: 532, height: 503 }],
    ["two wide ones", { x: 316, y: 283, width: 734, height: 197 }, { width: 304, height: 503 }],
  ])("goods are added beside %s, also over the window that lists them", (_, pictures, size) => {
    const row = hostedPageRow({ url: selector }, list);
    const shown = { ...deskOnAir, places: { ...places, pictures } };
    const { x = 0, y = 0, width, height } = planPlace(row, {}, shown);
    expect({ width, height }).toEqual(size);
    for (const one of [pictures, places.footer])
      expect(sharedArea({ x, y, width, height }, one)).toBe(0);
  });

  test("the goods stand over the right column", () => {
    // The column begins where profile and footer end, 300 + 766 = 1066, and the window starts at
    // the profile's lower edge, 45 + 64 = 109.
    expect(open([WindowType.IFRAME_MODAL])).toMatchObject([
      { x: 1066, y: 109, width: 300, height: 420 },
    ]);
  });
});
