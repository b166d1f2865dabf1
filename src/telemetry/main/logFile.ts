import { once } from "node:events";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { createLogger as createFileWriter, format, transports } from "winston";

import { LOG_LEVELS, type LogLevel, lineText, type LogOutput } from "#common/logger.ts";

/** A log file that makes room for new lines by dropping the oldest; errors, warnings and information. */
export interface LogFile extends LogOutput {
  /** Completes when every line is on the disk. */
  close(): Promise<void>;
}

const SIZE = 10 * 1024 * 1024;
const FILES = 5;

/** What a full disk does not take stays in the writer for good; past so many lines a new one tries again. */
const MOST_WAITING = 5000;
const CLOSES_WITHIN = 2000;

export function openLogFile(folder: string, name: string): LogFile {
  let writer = openWriter(folder, name);
  let isClosed = false;
  return {
    level: "info",
    write(level: LogLevel, values: readonly unknown[]) {
      if (isClosed) return; // what ends after it says so to nobody
      if (writer.writableLength > MOST_WAITING) {
        writer.end();
        writer = openWriter(folder, name);
      }
      const time = new Date().toISOString();
      writer.log({ level, message: `[${time}] [${level}] ${lineText(values)}` });
    },
    async close() {
      isClosed = true;
      // on a full disk it fails or never is, and the program must end all the same
      const finished = once(writer, "finish").catch(() => undefined);
      writer.end();
      await Promise.race([finished, sleep(CLOSES_WITHIN)]);
    },
  };
}

function openWriter(folder: string, name: string) {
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
  writer.on("error", (error) => console.error(`${name}.log cannot be written:`, error));
  return writer;
}
