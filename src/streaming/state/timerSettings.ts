import { NO_TIME, TimerCounterMode } from "#common/sources.ts";
import type { SourceSettings } from "#common/sourceSettings.ts";
import { pad2 } from "#renderer/base/formats.ts";
import type { TimerChange } from "#windows/sourceEdit.ts";

/** What a timer source shows and how. Its text is hours, minutes and seconds. */
export type TimerSettings = Pick<
  SourceSettings,
  "showMode" | "counterMode" | "timePicker" | "text" | "color" | "font"
>;

/** Seconds of an "HH:MM:SS"; hours are not limited. */
export function secondsOf(text: string): number {
  const [hours = 0, minutes = 0, seconds = 0] = text.split(":").map(Number);
  return hours * 3600 + minutes * 60 + seconds || 0;
}

export function timeText(seconds: number): string {
  const left = Math.max(0, Math.floor(seconds));
  return [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60].map(pad2).join(":");
}

/** What the editor shows of a source. */
export function editorConfigOf({
  showMode,
  counterMode,
  timePicker,
  color = 0,
  font,
}: TimerSettings) {
  const fontColor = { r: color & 255, g: (color >> 8) & 255, b: (color >> 16) & 255 };
  return { showMode, counterMode, timePicker, fontColor, font: font?.face };
}

/** The source's new settings; with another time the timer has to be started anew. */
export function afterTimerChange(
  settings: TimerSettings,
  change: Exclude<TimerChange, { key: "btn-clk" }>,
  now: number,
): { settings: TimerSettings; endsTimer: boolean } {
  switch (change.key) {
    case "fontColor": {
      const { r, g, b } = change.value ?? { r: 255, g: 255, b: 255 };
      return { settings: { color: r + (g << 8) + (b << 16) }, endsTimer: false };
    }
    case "font":
      return {
        settings: { font: { ...settings.font, face: change.value ?? "" } },
        endsTimer: false,
      };
    case "timePicker": {
      const timePicker = change.value ?? "";
      return {
        settings: { timePicker, text: textAtStart({ ...settings, timePicker }, now) },
        endsTimer: true,
      };
    }
    default:
      // a length is no moment, and a clock has neither
      return {
        settings: { [change.key]: change.value, timePicker: "", text: "" },
        endsTimer: true,
      };
  }
}

/** What a counter begins with: its length, or the time that is left until its moment. */
export function textAtStart(settings: TimerSettings, now: number): string {
  const { counterMode, timePicker = "", text } = settings;
  const [, time] = timePicker.split(" ");
  if (!time) return text || NO_TIME;
  if (counterMode !== TimerCounterMode.TargetTime) return time;
  return timeText((Date.parse(timePicker.replace(" ", "T")) - now) / 1000);
}
