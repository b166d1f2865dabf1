import dayjs from "dayjs";

import { TimerCounterMode, TimerShowMode } from "#common/sources.ts";
import type { TimerConfig as ToldConfig } from "#windows/sourceEdit.ts";

/** What a timer source shows, as its editor has it. */
export interface TimerConfig {
  showMode: TimerShowMode;
  counterMode: TimerCounterMode;
  /** "YYYY-MM-DD HH:mm:ss"; a countdown's length is its time of day. */
  timePicker: string | undefined;
  fontColor: { r: number; g: number; b: number };
  font: string;
}

export const TIME_FORMAT = "YYYY-MM-DD HH:mm:ss";

export const TIMER_CONFIG_DEFAULTS: Readonly<TimerConfig> = {
  showMode: TimerShowMode.Counter,
  counterMode: TimerCounterMode.Countdown,
  timePicker: undefined,
  fontColor: { r: 255, g: 255, b: 255 },
  font: "",
};

/** The workbench's answer; what a timer was never set to is missing in it. */
export function completeConfig(given: ToldConfig): TimerConfig {
  const time = dayjs(given.timePicker || null);
  return {
    showMode: given.showMode || TimerShowMode.Counter,
    counterMode: given.counterMode || TimerCounterMode.Countdown,
    timePicker: time.isValid() ? time.format(TIME_FORMAT) : undefined,
    fontColor: given.fontColor ?? TIMER_CONFIG_DEFAULTS.fontColor,
    font: given.font ?? "",
  };
}

/** A length as the workbench takes it: on today's date. */
export function countdownText(time: string): string | undefined {
  return time ? `${dayjs().format("YYYY-MM-DD")} ${time}` : undefined;
}
