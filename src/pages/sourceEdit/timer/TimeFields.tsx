import { DateTimePicker, TimePicker } from "@mantine/dates";
import "dayjs/locale/zh-cn";
import { useState } from "react";

import { NO_TIME } from "#common/sources.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { countdownText, TIME_FORMAT } from "#pages/sourceEdit/timer/timerConfig.ts";

import css from "#pages/sourceEdit/timer/timer.module.css";

interface TimeFieldProps {
  value: string | undefined;
  onChange(time: string | undefined): void;
}

/** Over the picture: the window is low, and the start button stays free. */
const BESIDE = { position: "right-start" } as const;

/** The small calendar's figures are read, too. */
const LEGIBLE = { fontSize: 13 };

/** How long a countdown runs. It begins at nothing, so that a host who wants a minute types only that. */
export function LengthField({ value, onChange }: TimeFieldProps) {
  return (
    <TimePicker
      className="grow"
      aria-label="倒计时长"
      withSeconds
      withDropdown
      clearable
      popoverProps={BESIDE}
      hoursInputLabel="时"
      minutesInputLabel="分"
      secondsInputLabel="秒"
      value={value?.split(" ")[1] ?? NO_TIME}
      onChange={(time) => onChange(countdownText(time))}
      onKeyDown={(event) => {
        if (event.key !== "Escape" || !(event.target instanceof HTMLElement)) return;
        event.preventDefault(); // the window stays open
        event.target.blur(); // the list goes with the place of typing
      }}
      {...logged("TimerSourceForm__TimePicker")}
    />
  );
}

/** When a countdown ends. Day and time are chosen one after the other; the moment counts once both are. */
export function MomentField({ value, onChange }: TimeFieldProps) {
  const [chosen, setChosen] = useState<{ moment: string | null }>();
  const commit = () => {
    setChosen(undefined);
    if (chosen) onChange(chosen.moment ?? undefined);
  };
  return (
    <DateTimePicker
      className={`grow ${css.moment}`}
      locale="zh-cn"
      monthLabelFormat="YYYY年M月"
      weekendDays={[]}
      size="xs"
      styles={{
        day: LEGIBLE,
        weekday: LEGIBLE,
        monthsListControl: LEGIBLE,
        yearsListControl: LEGIBLE,
      }}
      aria-label="结束时间"
      placeholder="结束时间"
      withSeconds
      popoverProps={BESIDE}
      valueFormat={TIME_FORMAT}
      value={chosen ? chosen.moment : (value ?? null)}
      onChange={(moment) => setChosen({ moment })}
      onDropdownClose={commit}
      {...logged("TimerSourceForm__DatePicker")}
    />
  );
}
