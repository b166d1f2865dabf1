import { once } from "node:events";
import { join } from "node:path";

import { createLogger as createFileWriter, format, transports } from "winston";

import { LOG_LEVELS, type LogLevel, lineText, type LogOutput } from "#common/text/logger.ts";

/** A log file that makes room for new lines by dropping the oldest; errors, warnings and information. */
export interface LogFile extends LogOutput {
  /** Completes when every line is on the disk. */
  close(): Promise<void>;
}

const SIZE = 10 * 1024 * 1024;
const FILES = 5;

export function openLogFile(folder: string, name: string): LogFile {
  const writer = createFileWriter({
    levels: Object.fromEntries(LOG_LEVELS.map((level, index) => [level, index])),
    level: "info",
    format: format.printf(({ message }) => String(message)),
    transports: new transports.File({
      filename: join(folder, `${name}.log`),
      maxsize: SIZE,
      maxFiles: FILES,
      tailable: true,
    }),
  });
  // a full disk: the program goes on without its log
  writer.on("error", (error) => console.error(`${name}.log cannot be written:`, error));
  return {
    level: "info",
    write(level: LogLevel, values: readonly unknown[]) {
      const time = new Date().toISOString();
      writer.log({ level, message: `[${time}] [${level}] ${lineText(values)}` });
    },
    async close() {
      const finished = once(writer, "finish");
      writer.end();
      await finished;
    },
  };
}
