import { join } from "node:path";

import { createLogger, format } from "winston";
import DailyRotateFile from "winston-daily-rotate-file";

import { lineText } from "#common/logger.ts";

/** The support process's log: a file an hour, kept for two weeks. */
export interface SupportLog {
  info(...values: unknown[]): void;
}

/** `tell` hears of trouble with the file itself. */
export function openSupportLog(folder: string, tell: (text: string) => void): SupportLog {
  if (!folder) {
    tell("[supportLoggerError] FILE_LOG_PATH is null");
    return { info() {} };
  }
  const file = new DailyRotateFile({
    filename: join(folder, "support-%DATE%.log"),
    datePattern: "YYYY-MM-DD-HH",
    maxSize: "20m",
    maxFiles: "14d",
    auditFile: join(folder, ".support-audit"),
  });
  file.on("error", (error) => tell(`[supportLoggerError] ${String(error)}`));
  file.on("rotate", (before: unknown, after: unknown) =>
    tell(`[supportLoggerRotate] oldFilename: ${String(before)}, newFilename: ${String(after)} `),
  );
  const writer = createLogger({
    level: "info",
    format: format.combine(
      format.timestamp({ format: "YYYY-MM-DD HH:mm:ss:SSS" }),
      format.printf(
        ({ timestamp, level, message }) => `${String(timestamp)} [${level}]: ${String(message)}`,
      ),
    ),
    transports: [file],
  });
  return { info: (...values) => void writer.info(lineText(values)) };
}
