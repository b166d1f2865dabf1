import { fileAnswers } from "#shell/handlers/fileRequests.ts";
import { forwardAnswers } from "#shell/handlers/forwards.ts";
import { gameAnswers } from "#shell/handlers/gameRequests.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import { loginAnswers } from "#shell/handlers/loginRequests.ts";
import { machineAnswers } from "#shell/handlers/machineQuestions.ts";
import { namedAnswers } from "#shell/handlers/namedRequests.ts";
import { pageLogAnswers } from "#shell/handlers/pageLogs.ts";
import { windowAnswers } from "#shell/handlers/windowRequests.ts";
import { answerPages, type AnswersTo } from "#shell/messages/answerPages.ts";
import { envelopeAnswers } from "#shell/messages/envelopes.ts";
import { mainContract, relayedContract } from "#windows/mainContract.ts";

/** Everything that pages can ask of the main process. */
export function registerIpcHandlers(around: HandlerSurroundings): void {
  const { desktop, windows, service, log } = around;
  const answers: AnswersTo<typeof mainContract> = {
    ...windowAnswers(around),
    ...envelopeAnswers(desktop, windows),
    ...forwardAnswers(around),
    ...loginAnswers(around),
    ...fileAnswers(around),
    ...gameAnswers(around),
    ...machineAnswers,
    ...pageLogAnswers(around),
  };
  answerPages(desktop.messages, mainContract, answers, log);
  answerPages(service, relayedContract, namedAnswers(around), log);
}
