import { answerFileRequests } from "#shell/handlers/fileRequests.ts";
import { forwardMessages } from "#shell/handlers/forwards.ts";
import { answerGameRequests } from "#shell/handlers/gameRequests.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import { answerLoginRequests } from "#shell/handlers/loginRequests.ts";
import { answerNamedRequests } from "#shell/handlers/namedRequests.ts";
import { answerWindowRequests } from "#shell/handlers/windowRequests.ts";
import { relayEnvelopes } from "#shell/messages/envelopes.ts";

/** Everything that pages can ask of the main process. */
export function registerIpcHandlers(around: HandlerSurroundings): void {
  answerWindowRequests(around);
  relayEnvelopes(around.desktop, around.windows);
  forwardMessages(around);
  answerLoginRequests(around);
  answerFileRequests(around);
  answerGameRequests(around);
  answerNamedRequests(around);
}
