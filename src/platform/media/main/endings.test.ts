import { EventEmitter } from "node:events";

import { beforeEach, expect, onTestFinished, test, vi } from "vitest";

import { MediaPlayState } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import { watchEndings } from "#platform/media/main/endings.ts";
import { Session } from "#platform/media/main/session.ts";
import type { Ending } from "#platform/media/programme/programme.ts";
import { nothingKept } from "#platform/media/programme/savedScenes.ts";

const nothing = () => {};
let session: Session;
let window: EventEmitter;

beforeEach(() => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  session = new Session(nothingKept, { on: nothing, handle: nothing } as never, nothing);
  window = new EventEmitter();
  watchEndings(session, { windowById: () => window as never });
  session.apply([
    { do: "createScene", uuid: "A", name: "一" },
    { do: "createScene", uuid: "B", name: "二" },
    { do: "setCurrentScene", scene: "A" },
  ]);
});

function show(ending: Ending): void {
  session.apply([
    { do: "createSource", uuid: "clip", type: SourceType.MEDIA, name: "clip" },
    { do: "addItem", scene: "A", source: "clip" },
    { do: "setSource", source: "clip", change: { ending } },
  ]);
}

const tells = (media: MediaPlayState) => session.report({ sources: { clip: { media } } });

test.each<[string, Ending, () => void]>([
  ["has ended", { played: true }, () => tells(MediaPlayState.ENDED)],
  ["cannot be played", { played: true }, () => tells(MediaPlayState.ERROR)],
  [
    "was left by the host",
    { played: true },
    () => session.apply([{ do: "setCurrentScene", scene: "B" }]),
  ],
  ["belongs to a page that has died", { page: 3 }, () => window.emit("crashed")],
  ["belongs to a page that was loaded again", { page: 3 }, () => window.emit("entered")],
])("a source that %s goes from its scene and is not kept", (_name, ending, happen) => {
  show(ending);
  tells(MediaPlayState.PLAYING);
  vi.advanceTimersByTime(60_000);
  expect(session.programme.sources["clip"]).toBeDefined();
  happen();
  vi.advanceTimersByTime(1500);
  expect(session.programme.sources["clip"]).toBeUndefined();
  expect(session.programme.scenes.flatMap(({ items }) => items)).toEqual([]);
});

test("in director mode viewers see a clip to its end, whatever the host prepares", () => {
  show({ played: true });
  session.apply([
    { do: "setDirector", on: true, uuid: "output" },
    { do: "setCurrentScene", scene: "B" },
  ]);
  vi.advanceTimersByTime(60_000);
  expect(session.programme.output?.items).toHaveLength(1);
  tells(MediaPlayState.ENDED);
  vi.advanceTimersByTime(1500);
  expect(session.programme.output?.items).toEqual([]);
});

test("a look ends after its time, the newest one's; what the host sets meanwhile counts at once", () => {
  const settings = { prop: "his own", skin: 3 };
  session.apply([{ do: "createFilter", uuid: "face", type: "beauty", name: "美颜", settings }]);
  const wear = (prop: string) =>
    session.apply([
      {
        do: "setMeanwhile",
        filter: "face",
        meanwhile: { settings: { prop }, ending: { after: 5000 } },
      },
    ]);
  const worn = () => {
    const { settings: own, meanwhile } = session.programme.filters["face"]!;
    return { ...own, ...meanwhile?.settings }["prop"];
  };
  wear("cat");
  vi.advanceTimersByTime(4000);
  wear("crown");
  vi.advanceTimersByTime(4000);
  expect(worn()).toBe("crown");
  vi.advanceTimersByTime(1001);
  expect(worn()).toBe("his own");

  wear("cat");
  session.apply([{ do: "setFilter", filter: "face", settings: { skin: 5 } }]);
  expect(worn()).toBe("cat");
  session.apply([{ do: "setFilter", filter: "face", settings: { prop: "hat" } }]);
  expect(worn()).toBe("hat");
  vi.advanceTimersByTime(5000);
  expect(worn()).toBe("hat");
});
