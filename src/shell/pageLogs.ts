import { LOG_LEVELS, type LogLevel, type LogOutput } from "#common/logger.ts";
import { PageLogChannel } from "#common/mainChannels.ts";
import type { Messages } from "#platform/desktop/main/contract.ts";

/**
 * Writes what pages log: into a file of their own, errors into main's too. They go to the files alone:
 * the page itself has told the error tracker.
 */
export function servePageLogs(messages: Messages, pageLog: LogOutput, mainLog: LogOutput): void {
  messages.on(PageLogChannel.FILE, (_sender, level, text) => pageLog.write(levelOf(level), [text]));
  messages.on(PageLogChannel.MAIN, (_sender, level, text) => mainLog.write(levelOf(level), [text]));
}

function levelOf(value: unknown): LogLevel {
  return LOG_LEVELS.find((level) => level === value) ?? "info";
}
