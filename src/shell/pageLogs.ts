import { LOG_LEVELS, type Logger, type LogLevel, type LogOutput } from "#common/logger.ts";
import { PageLogChannel } from "#common/pageLogChannel.ts";
import type { Messages } from "#platform/desktop/main/contract.ts";

/** Writes what pages log: into a file of their own, errors into main's too. */
export function servePageLogs(messages: Messages, pageLog: LogOutput, log: Logger): void {
  messages.on(PageLogChannel.FILE, (_sender, level, text) => pageLog.write(levelOf(level), [text]));
  messages.on(PageLogChannel.MAIN, (_sender, level, text) => log[levelOf(level)](text));
}

function levelOf(value: unknown): LogLevel {
  return LOG_LEVELS.find((level) => level === value) ?? "info";
}
