import { WindowType } from "#common/windowType.ts";
import { idOf, openWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { assistant, type OccurredException } from "#windows/assistant.ts";

const messenger = windowMessenger(WindowType.STREAMING);
/** Milliseconds: the service's page has to load in it. */
const PATIENCE = 30_000;

/** At the entry in the title bar, where there is one. */
function openAiCopilotWindow(
  ipcRequests: readonly { channel: string; requestId: string }[] = [],
): void {
  const entry = document.querySelector("#ai-copilot-entry")?.getBoundingClientRect();
  const position = entry && {
    x: Math.round(entry.x + screenX),
    y: Math.round(entry.y + screenY),
  };
  openWindow(assistant, { position, ipcRequests });
}

/** Hands the assistant a finding as soon as it is there. Fails when it does not come. */
export async function tellAssistant(exception: OccurredException): Promise<void> {
  if (idOf(assistant)) openAiCopilotWindow();
  else {
    const requestId = crypto.randomUUID();
    const isReady = messenger.invokeTo("OPEN_WINDOW", {
      windowParams: [assistant.type],
      requestId,
      skipCheckWebContents: true,
      timeout: PATIENCE,
    });
    openAiCopilotWindow([{ channel: "OPEN_WINDOW", requestId }]);
    await isReady;
  }
  tellWindow(assistant, "EXCEPTION_OCCUR", [exception]);
}
