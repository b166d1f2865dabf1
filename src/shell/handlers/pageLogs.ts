import { PageLogChannel } from "#common/mainChannels.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";

/**
 * Writes what pages log: into a file of their own, errors into main's too. They go to the files alone:
 * the page itself has told the error tracker.
 */
export const pageLogAnswers = ({ logFile, pageLogFile }: HandlerSurroundings) =>
  ({
    [PageLogChannel.FILE]: ([level, text]) => pageLogFile.write(level, [text]),
    [PageLogChannel.MAIN]: ([level, text]) => logFile.write(level, [text]),
  }) satisfies MainAnswers;
