/** What a timer source shows, and what it counts to. */
export const TimerShowMode = { Counter: 0, Clock: 1 } as const;
export type TimerShowMode = (typeof TimerShowMode)[keyof typeof TimerShowMode];
export const TimerCounterMode = { Countdown: 0, TargetTime: 1 } as const;
export type TimerCounterMode = (typeof TimerCounterMode)[keyof typeof TimerCounterMode];

export const NO_TIME = "00:00:00";
