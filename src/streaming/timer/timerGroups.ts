import dayjs from "dayjs";

import { NO_TIME, TimerShowMode } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import {
  secondsOf,
  textAtStart,
  timeText,
  type TimerSettings,
} from "#streaming/state/timerSettings.ts";

/** Only the program itself writes them. */
export const settingsOf = (source: Source | undefined) => (source?.settings ?? {}) as TimerSettings;

/**
 * Runs the clocks and countdowns of the programme, each once a second. What runs goes on after a crash and at
 * the next start: a clock that stands still would tell viewers a wrong time. Returns what ends it.
 */
export function runTimerGroups(streamSdk: () => StreamSdk | undefined): () => void {
  const tickers = new Map<string, { end: number; timer: ReturnType<typeof setInterval> }>();
  const keep = () => {
    const running = [...tickers].map(([uuid, { end }]) => [uuid, end] as const);
    localStore.set(StoreKey.RUNNING_TIMERS, running);
  };

  const clear = (uuid: string) => {
    clearInterval(tickers.get(uuid)?.timer);
    tickers.delete(uuid);
    keep();
  };

  const tick = (uuid: string, end: number) => {
    const current = streamSdk();
    if (!current?.scenes.length) return; // it is being built again
    const source = current.getSourceByUuid(uuid, true);
    if (!source) {
      clear(uuid);
      return;
    }
    // by the wall clock: a late tick shows the right time, and one that is late by little skips none
    const text = end ? timeText(Math.round((end - Date.now()) / 1000)) : dayjs().format("HH:mm:ss");
    source.change({ text });
    if (!end || text !== NO_TIME) return;
    clear(uuid);
    toast.info("倒计时已结束");
  };

  const run = (uuid: string, end: number) => {
    tickers.set(uuid, { end, timer: setInterval(() => tick(uuid, end), 1000) });
    keep();
    tick(uuid, end);
  };

  const start = (id: string) => {
    const source = streamSdk()?.getSourceById(id, true);
    if (source) clear(source.uuid);
    source?.executeTransition();
    const settings = settingsOf(source);
    if (source && settings.showMode === TimerShowMode.Clock) {
      run(source.uuid, 0);
      toast.success("时钟已开启");
      return;
    }
    const text = textAtStart(settings, Date.now());
    if (!source || text === NO_TIME) {
      toast.error("当前计时器已结束，请重新设置");
      return;
    }
    run(source.uuid, Date.now() + secondsOf(text) * 1000);
    toast.success("计时器已开启");
  };

  const kept = localStore.get(StoreKey.RUNNING_TIMERS) ?? [];
  for (const [uuid, end] of kept) run(uuid, end);
  const ends = [
    StreamingEventBus.on("EVENT_STREAMING_TIMER_GROUP_START", start),
    StreamingEventBus.on("EVENT_STREAMING_TIMER_GROUP_CLEAR", (id) => {
      const source = streamSdk()?.getSourceById(id, true);
      if (source) clear(source.uuid);
    }),
  ];
  return () => {
    for (const end of ends) end();
    for (const { timer } of tickers.values()) clearInterval(timer);
  };
}
