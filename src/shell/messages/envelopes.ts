/*
 * Passes envelopes on between windows by id or by type, and lets a window send an event to itself.
 * The first two ways end in `deliver`, so they share one channel and the rule of `tellPage` for
 * absent windows. The third goes back to the sender under the event's own name.
 */
import { IpcChannel } from "#common/ipcChannel.ts";
import type { Desktop, DesktopWindow } from "#platform/desktop/main/contract.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import type { Envelope } from "#windows/mainContract.ts";

/** The window of that type; a selector picks one of the types that can be open several times. */
export type FindWindow = (
  type: string,
  selector?: Record<string, unknown>,
) => DesktopWindow | undefined;

export interface EnvelopeWindows {
  getWinByType: FindWindow;
  getWinListByType(type: string): readonly DesktopWindow[];
}

/** One-way messages from window to window. Without a receiver they are dropped. */
export const envelopeAnswers = (desktop: Pick<Desktop, "windowById">, windows: EnvelopeWindows) =>
  ({
    [IpcChannel.SEND_TO_WINDOW_BY_ID]([envelope]) {
      if (envelope.targetId) deliver(desktop.windowById(envelope.targetId), envelope);
    },
    [IpcChannel.SEND_TO_WINDOW_BY_TYPE]([envelope]) {
      const { targetType, targetTypes, targetWinArgs, filterContainerID: leftOut } = envelope;
      // A list of types wins over a single type, and an empty list reaches nobody. Windows whose
      // id is in `filterContainerID` are passed over, and a type named twice delivers twice.
      if (Array.isArray(targetTypes)) {
        for (const window of targetTypes.flatMap((type) => windows.getWinListByType(type)))
          if (!leftOut?.includes(window.id)) deliver(window, envelope);
        return;
      }
      const window = targetType && windows.getWinByType(targetType, targetWinArgs);
      // The copy overwrites a `targetId` that the sender wrote, so the receiver reads its own id
      // there.
      if (window) deliver(window, { ...envelope, targetId: window.id });
    },
    [IpcChannel.SEND_TO_MYSEFT]([{ event, payload }], sender) {
      if (event) sender.send(event, payload);
    },
  }) satisfies MainAnswers;

const deliver = (window: DesktopWindow | undefined, envelope: Envelope) =>
  tellPage(window, IpcChannel.MESSAGE_FROM_OTHER_WINDOW, envelope);
