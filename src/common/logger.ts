import { textOf } from "#common/text.ts";

/**
 * The log of a process: a line has a level and any values, passes the hooks, and goes to every
 * output that takes its level. Main and the pages build theirs from this.
 */

/** From the most serious to the least. */
export const LOG_LEVELS = ["error", "warn", "info", "verbose", "debug", "silly"] as const;
export type LogLevel = (typeof LOG_LEVELS)[number];

/** A longer line of this level is cut, in UTF-16 units of its text. The others are written whole. */
const logLengthLimits: Partial<Record<LogLevel, number>> = { info: 1000, verbose: 500 };

export interface LogOutput {
  /** The least serious level that it takes. */
  level: LogLevel;
  write(level: LogLevel, values: readonly unknown[]): void;
}

/** Sees a line before it is written and returns the values to write. */
export type LogHook = (level: LogLevel, values: readonly unknown[]) => readonly unknown[];

export type LogOperation = (...values: readonly unknown[]) => void;

/** The first value is a bracketed tag that names the component: `"[UseStore]anchorLevel"`. */
export interface Logger extends Record<LogLevel, LogOperation> {
  /** Writes at "info". */
  log: LogOperation;
  readonly hooks: LogHook[];
}

export function createLogger(outputs: readonly LogOutput[]): Logger {
  const hooks: LogHook[] = [];
  const at =
    (level: LogLevel): LogOperation =>
    (...values) => {
      const written = hooks.reduce((line, hook) => hook(level, line), values);
      for (const output of outputs) if (admits(output.level, level)) output.write(level, written);
    };
  const operations = Object.fromEntries(LOG_LEVELS.map((level) => [level, at(level)]));
  return { ...(operations as Record<LogLevel, LogOperation>), log: at("info"), hooks };
}

/** Whether a limit lets a level through. */
export function admits(limit: LogLevel, level: LogLevel): boolean {
  return LOG_LEVELS.indexOf(level) <= LOG_LEVELS.indexOf(limit);
}

export interface Forwarding {
  /** Does nothing when the limit is the current one, unless forced. */
  setForwardLevel(options: { levelLowerLimit?: LogLevel; force?: boolean }): void;
}

/** Hands the text of each line up to a limit to `send`, uncut, and cuts the line itself. */
export function forwardLines(logger: Logger, send: (text: string) => void): Forwarding {
  let limit: LogLevel = "info";
  let current: LogHook | undefined;
  return {
    setForwardLevel({ levelLowerLimit = "info", force = false }) {
      if (!force && levelLowerLimit === limit) return;
      if (current) logger.hooks.splice(logger.hooks.indexOf(current), 1);
      limit = levelLowerLimit;
      current = (level, values) => {
        if (admits(levelLowerLimit, level)) send(values.map(plainText).join(","));
        return truncateLogArgs(values, level);
      };
      logger.hooks.push(current);
    },
  };
}

/** The values to write: the given ones, or one shortened text in their place. */
export function truncateLogArgs(values: readonly unknown[], level: LogLevel): readonly unknown[] {
  const limit = logLengthLimits[level];
  if (limit === undefined) return values;
  const text = values.map(measuredText).join(",");
  if (text.length <= limit) return values;
  return [`${text.slice(0, limit)}...[truncated from ${text.length} chars]`];
}

/** A line's values as one readable text for a file. Further lines are set in: none passes for a line of the log. */
export function lineText(values: readonly unknown[]): string {
  return values
    .map((value) => (value instanceof Error ? (value.stack ?? String(value)) : measuredText(value)))
    .join(" ")
    .replaceAll(/[\r\n]+/g, "\n    ");
}

function plainText(value: unknown): string {
  try {
    return textOf(value);
  } catch {
    return measuredText(value);
  }
}

function measuredText(value: unknown): string {
  if (typeof value !== "object") return value === undefined ? "undefined" : textOf(value);
  try {
    return JSON.stringify(value) ?? "";
  } catch {
    return "[Object: unable to stringify]";
  }
}
