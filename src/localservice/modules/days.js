/** Days as hosts name them. */

const SHOWN = 30;
const DAY = 86_400_000;
const MONTH = { month: "long", day: "numeric" };

/** In the host's own time: "2026-03-14". */
export const dayOf = (time) => new Date(time).toLocaleDateString("sv");

/** "19:30" */
export const hourOf = (time) => new Date(time).toLocaleTimeString("sv").slice(0, 5);

/** "今天", "明天", "3月18日" */
export function nameOf(time, now = Date.now()) {
  const near = ["今天", "明天"][Math.round((noon(time) - noon(now)) / DAY)];
  return near ?? new Date(time).toLocaleDateString("zh-CN", MONTH);
}

/** The next days and the live's own, each by its date: "今天 3月14日 周六". */
export function daysFor(time, now = Date.now()) {
  const next = Array.from({ length: SHOWN }, (_, index) => noon(now) + index * DAY);
  const days = next.some((day) => dayOf(day) === dayOf(time))
    ? next
    : [...next, time].toSorted((a, b) => a - b);
  return days.map((day) => {
    const date = new Date(day).toLocaleDateString("zh-CN", MONTH);
    const weekday = new Date(day).toLocaleDateString("zh-CN", { weekday: "short" });
    const name = nameOf(day, now);
    return [dayOf(day), [...new Set([name, date, weekday])].join(" ")];
  });
}

/** Where clocks are changed a day has not always as many hours, but always a noon. */
const noon = (time) => new Date(time).setHours(12, 0, 0, 0);
