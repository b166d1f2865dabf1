import { expect, onTestFinished, test, vi } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { mixerShown } from "#streaming/audio/answers/mixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";
import { followRecord } from "#streaming/state/shownInWindows.ts";
import { mixer } from "#windows/mixer.ts";

function openMixer(): void {
  vi.useFakeTimers();
  const end = followRecord(mixerShown);
  onTestFinished(() => {
    end();
    vi.useRealTimers();
  });
  fakeShell.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, {
    event: IpcChannel.EVENT_CHILD_WINDOW_MOUNTED,
    fromId: 4,
    payload: { pageName: mixer.type, events: Object.keys(mixer.shows), pageData: {} },
  });
}

/** The last list since it was asked before. */
const told = () => {
  vi.advanceTimersByTime(100);
  const lists = fakeShell.posted.splice(0).flatMap(([, message]) => {
    const { event, payload } = (message ?? {}) as { event?: string; payload?: object[] };
    return event === IpcChannel.EVENT_UPDATE_VOLUME_INFO_LIST ? [payload] : [];
  });
  return lists.at(-1);
};

test("the mixer hears of a sound as it is now, whoever has changed it", () => {
  const streamSdk = startTestEngine();
  createRootStore().streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  openMixer();
  const film = addSource(streamSdk, SourceType.MEDIA, "视频", {});
  volumeControls.createVolControlByUuid("", film);
  expect(told()).toMatchObject([{ name: "视频", muted: false, info: { volume: 100 } }]);

  streamSdk.volControls[0]?.setVolume(30);
  film.setName("窑火.mp4");
  expect(told()).toMatchObject([{ name: "窑火.mp4", info: { volume: 30 } }]);
  volumeControls.setVolume(film.uuid, 0);
  expect(told()).toMatchObject([{ muted: true, info: { volume: 0 } }]);
  film.setLocked(true);
  expect(told()).toBeUndefined(); // it sounds the same
});

const plug = (...names: string[]) =>
  main.report({
    devices: { cameras: [], microphones: names.map((name) => ({ id: name, name })) },
  });
const choices = (...names: string[]) => [
  { availableDeviceList: names.map((deviceName) => expect.objectContaining({ deviceName })) },
];

test("the mixer hears of a microphone that is plugged in or unplugged", () => {
  const streamSdk = startTestEngine();
  createRootStore().streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  openMixer();
  const voice = addSource(streamSdk, SourceType.AUDIO_INPUT, "麦克风", {});
  volumeControls.createVolControlByUuid("", voice);
  plug("桌上");
  expect(told()).toMatchObject(choices("None", "默认", "桌上"));
  // nobody is heard by none, and the host who has chosen that knows it
  streamSdk.volControls[0]!.setDefaultSystemDevice("none");
  expect(told()).toMatchObject([{ muted: false, isLost: true }]);
  expect(volumeControls.isMicrophoneMissed).toBe(false);
  streamSdk.volControls[0]!.setDefaultSystemDevice("default");
  expect(told()).toMatchObject([{ isLost: false }]);
  plug();
  expect(told()).toMatchObject(choices("None"));
});
