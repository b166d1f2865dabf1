/*
 * Drives the settings store against the fake shell, which collects posted messages in one shared
 * list, and checks what the workbench and the usage log receive.
 */
import { expect, test } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { AudioChannels, AudioMode } from "#common/sound.ts";
import { StoreKey } from "#common/storeKey.ts";
import { DEFAULT_GLOBAL_SETTING, FrameRate } from "#common/streamSettings.ts";
import { SettingsStore } from "#pages/liveSettings/settingsStore.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { localStore } from "#renderer/base/stores.ts";

/** What the workbench is told, without the records for the statistics. */
function told(act: () => void): unknown[] {
  // Emptied first, so that messages of earlier steps do not count.
  fakeShell.posted.length = 0;
  act();
  return fakeShell.posted
    .map(([, message]) => message as { event: string; payload: unknown })
    .filter(({ event }) => event && event !== IpcChannel.SEND_YQ_LOG)
    .map(({ event, payload }) => [event, payload]);
}

test("the workbench hears of each change alone, and once", () => {
  const store = new SettingsStore();
  expect(told(() => store.setDelay(5))).toEqual([]); // nobody has said yet what holds
  const settings = { ...DEFAULT_GLOBAL_SETTING, streamDelaySecond: 5 };
  // mount takes the settings in without echoing them back.
  expect(told(() => store.mount({ settings }))).toEqual([]);
  // The message carries the one changed key, not the whole setting.
  expect(told(() => store.setDelay(0))).toEqual([
    [IpcChannel.EVENT_CACHE_STREAM_SETTING, { streamDelaySecond: 0 }],
  ]);

  const fpsType = FrameRate.FRAME_30FPS;
  expect(told(() => store.chooseRate(fpsType))).toEqual([
    [IpcChannel.EVENT_CACHE_STREAM_SETTING, { fpsType }],
  ]);
  expect(localStore.get(StoreKey.USER_STREAM_FPS)).toBe(fpsType);
});

test("the service learns at which rate a host streams, not which one he has chosen", () => {
  const rates = [false, true].map((isHeldAt25) => {
    const store = new SettingsStore();
    store.mount({ settings: DEFAULT_GLOBAL_SETTING, isHeldAt25 });
    // Drops what came before, so the report found below is that of chooseRate.
    fakeShell.posted.length = 0;
    store.chooseRate(FrameRate.FRAME_30FPS);
    const reports = fakeShell.posted
      .map(([, message]) => message as { event: string; payload: { info: object } })
      .filter(({ event }) => event === IpcChannel.SEND_YQ_LOG);
    return reports.map(({ payload }) => payload.info);
  });
  // Both stores chose 30; the held one reports 25.
  expect(rates).toMatchObject([
    [{ monitor_map_info: { fpsType: FrameRate.FRAME_30FPS } }],
    [{ monitor_map_info: { fpsType: FrameRate.FRAME_25FPS } }],
  ]);
});

test("music is in stereo, and stays so when the host speaks again", () => {
  const store = new SettingsStore();
  store.chooseSound(AudioMode.MUSIC_MODE);
  // Going back to normal mode keeps the current channels, which music has set to double.
  store.chooseSound(AudioMode.NOMAL_MODE);
  expect(store.setting).toMatchObject({ audioChannels: AudioChannels.DOUBLE });
  // setStereo writes this key, chooseSound does not, so it tells of the host's own pick and not of
  // the stereo that music forced.
  expect(localStore.has(StoreKey.AUDIO_CHANNEL_USER_SELECTION)).toBe(false);
});
