import dayjs from "dayjs";

/** What a timer source shows. */
export const TimerShowMode = { Counter: 0, Clock: 1 } as const;
export type TimerShowMode = (typeof TimerShowMode)[keyof typeof TimerShowMode];
/** What a counter runs to: the end of a time, or a moment. */
export const TimerCounterMode = { Countdown: 0, TargetTime: 1 } as const;
export type TimerCounterMode = (typeof TimerCounterMode)[keyof typeof TimerCounterMode];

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
export function timerConfigOf(given: Partial<TimerConfig>): TimerConfig {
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
export function countdownText(time: string, today = dayjs()): string | undefined {
  return time ? `${today.format("YYYY-MM-DD")} ${time}` : undefined;
}
