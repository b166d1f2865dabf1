import dayjs from "dayjs";

import { textOf } from "#common/text.ts";

/** Figures as the host reads them. */

export const pad2 = (value: number) => String(value).padStart(2, "0");

const COUNT_UNITS = [
  [1_000_000_000, "g"],
  [1_000_000, "m"],
  [10_000, "w"],
  [1000, "k"],
] as const;

/** 12345 is "1.2w". */
export function abbreviateCount(count: number): string {
  const unit = COUNT_UNITS.find(([size]) => count >= size);
  return unit ? `${(count / unit[0]).toFixed(1)}${unit[1]}` : String(count);
}

/** "05:07"; hours and days only when there are any. */
export function formatDuration(time: {
  days?: number;
  hours?: number;
  minutes?: number;
  seconds?: number;
}): string {
  const { days = 0, hours = 0, minutes = 0, seconds = 0 } = time;
  const fields = [days, hours, minutes, seconds];
  return fields
    .slice(days > 0 ? 0 : hours > 0 ? 1 : 2)
    .map(pad2)
    .join(":");
}

/** A moment as it stands everywhere: "2026/03/14 19:32:08". */
export const formatMoment = (time: unknown) =>
  dayjs(Number(time) || textOf(time)).format("YYYY/MM/DD HH:mm:ss");

/** How long a recording or film has run, in milliseconds: "00:03:12". */
export function formatRunningTime(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000);
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60]
    .map((part) => pad2(Math.floor(part)))
    .join(":");
}

export const SIZE_UNITS = ["B", "KB", "MB", "GB", "TB"] as const;

/** 1536 is "1.5KB". */
export function formatBytes(
  value: number,
  options: { decimalPlaces?: number; originalUnit?: (typeof SIZE_UNITS)[number] } = {},
): string {
  const { decimalPlaces = 2, originalUnit = "B" } = options;
  let size = value;
  let unit = SIZE_UNITS.indexOf(originalUnit);
  while (size >= 1024 && unit < SIZE_UNITS.length - 1) {
    size /= 1024;
    unit++;
  }
  return `${Number(size.toFixed(decimalPlaces))}${SIZE_UNITS[unit]}`;
}

/** Puts each value in the place of `${its key}`; what is missing, empty or 0 leaves nothing. */
export function fillTemplate(text: string, values: Readonly<Record<string, unknown>>): string {
  return text.replace(/\$\{([^}]*)\}/g, (_, key: string) => textOf(values[key] || ""));
}
