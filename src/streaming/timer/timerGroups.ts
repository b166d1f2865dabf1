import dayjs from "dayjs";

import type { Source } from "#engine/models/source.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { StreamingEventBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  NO_TIME,
  secondsOf,
  textAtStart,
  timeText,
  type TimerSettings,
  TimerShowMode,
} from "#streaming/timer/timerSettings.ts";

export const settingsOf = (source: Source | undefined): TimerSettings =>
  (safeJsonParse(source?.getSettings()) as TimerSettings | undefined) ?? {};

export const changeSettings = (source: Source | undefined, settings: TimerSettings) =>
  source?.setSettings(JSON.stringify(settings));

/** Runs the clocks and countdowns of the programme, each once a second. Returns what ends them all. */
export function runTimerGroups(engine: () => StreamSdk | undefined): () => void {
  const tickers = new Map<string, ReturnType<typeof setInterval>>();

  const clear = (id: string) => {
    clearInterval(tickers.get(id));
    tickers.delete(id);
  };

  const start = (id: string) => {
    clear(id);
    const source = engine()?.getSourceById(id);
    source?.executeTransition();
    const settings = settingsOf(source);
    const show = (text: string) => changeSettings(source, { text });
    const run = (tick: () => void, notice: string) => {
      tickers.set(id, setInterval(tick, 1000));
      source?.setLifeCycleHook("preDestory", () => clear(id));
      toast.success(notice);
    };
    if (settings.showMode === TimerShowMode.Clock) {
      run(() => show(dayjs().format("HH:mm:ss")), "时钟已开启");
      return;
    }
    const text = textAtStart(settings, Date.now());
    if (text === NO_TIME) {
      toast.error("当前计时器已结束，请重新设置");
      return;
    }
    // by the wall clock: a late tick shows the right time
    const end = Date.now() + secondsOf(text) * 1000;
    run(() => {
      const left = timeText((end - Date.now()) / 1000);
      show(left);
      if (left !== NO_TIME) return;
      clear(id);
      toast.info("倒计时已结束");
    }, "计时器已开启");
  };

  const ends = [
    StreamingEventBus.on("EVENT_STREAMING_TIMER_GROUP_START", start),
    StreamingEventBus.on("EVENT_STREAMING_TIMER_GROUP_CLEAR", clear),
  ];
  return () => {
    for (const end of ends) end();
    for (const id of tickers.keys()) clear(id);
  };
}
