/*
 * Runs a PlayerDevice on generated silence, with faked tools that record what it reports. Each
 * test shows, hides or controls the film through the handles of one helper, then reads two lists
 * that keep filling while it plays. Media events go into one list and places, in seconds, into the
 * other, so the tests poll for whatever playback brings in its own time.
 */
import { expect, test } from "vitest";

import { MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import type { DeviceState, DeviceTools } from "#platform/media/engine/devices/device.ts";
import { PlayerDevice } from "#platform/media/engine/devices/player.ts";
import { silence } from "#platform/media/engine/devices/testSilence.ts";
import type { LeftOff } from "#platform/media/engine/leftOff.ts";
import { Mixer } from "#platform/media/engine/sound/mixer.ts";
import { newSource } from "#platform/media/programme/programme.ts";
import { noFacts } from "#platform/media/programme/running.ts";
import { settingsOf } from "#platform/media/programme/settingValues.ts";

function open(film: string, more: object = {}, left?: LeftOff) {
  const states: MediaStateEvent[] = [];
  const places: number[] = [];
  const tools = {
    source: "film",
    left,
    mixer: new Mixer(),
    showFeed: () => {},
    facts: () => {},
    event(type: NativeCallbackType, info: { method: MediaStateEvent; pos: number }) {
      // Places come in microseconds, so a pos of 7000000 is kept as 7.
      if (type === NativeCallbackType.INPUT_MEDIA) states.push(info.method);
      else places.push(info.pos / 1e6);
    },
  };
  const player = new PlayerDevice(tools as unknown as DeviceTools);
  const settings = { is_local_file: true, input: film, local_file: film, ...more };
  const source = newSource("film", SourceType.MEDIA, "film", settings);
  const show = (isShown: boolean, isBesideLive = true) => {
    const state = { source: { ...source, settings: settingsOf(source) }, isShown, isBesideLive };
    // With isSet false the same film is never loaded anew here; a second show only goes through
    // hiding and coming back.
    player.update(state as unknown as DeviceState, false);
  };
  return { player, show, states, places };
}

test.each<[what: string, settings: object, isBesideLive: boolean, again: boolean]>([
  ["stays away beside a camera", {}, true, false],
  ["plays again where nothing live is covered", {}, false, true],
  ["plays again where its last picture has stayed", { clear_on_media_end: false }, true, true],
])("a film that is over %s when its scene comes back", async (_, more, isBesideLive, again) => {
  const { player, show, states, places } = open(silence(0.2), more);
  show(true, isBesideLive);
  await expect.poll(() => states).toContain(MediaStateEvent.MediaEnd);
  show(false, isBesideLive);
  // The first run may have reported 0 too; emptied, the list can hold a 0 only from a restart.
  places.length = 0;
  show(true, isBesideLive);
  // Nothing is awaited here, so the restart has to report its place within the call to show.
  expect(places.includes(0)).toBe(again);
  player.close();
});

test("after the loss of an engine a film goes on where it was, and one that was paused stays so", async () => {
  // The device divides pos by a million, so the film opens at second 7 of 10.
  const place = { pos: 7e6, duration: 10e6, index: 0, total: 1 };
  const film = silence(10);
  const playing = open(film, {}, { ...noFacts, media: MediaPlayState.PLAYING, place });
  const paused = open(film, {}, { ...noFacts, media: MediaPlayState.PAUSED, place });
  for (const { show } of [playing, paused]) show(true);
  await expect.poll(() => playing.places.at(-1)).toBeGreaterThan(7.5);
  // A film that had begun at its start would have left a place below 7.
  expect(Math.min(...playing.places)).toBeGreaterThanOrEqual(7);
  expect(paused.states).toEqual([]);
  // Unlike "restart", "play" does not seek to 0, so the place that was left survives.
  paused.player.control("play");
  await expect.poll(() => paused.places.at(-1)).toBeGreaterThan(7);
  expect(Math.min(...paused.places)).toBeGreaterThanOrEqual(7);
  for (const { player } of [playing, paused]) player.close();
});
