import { IpcChannel } from "#common/ipcChannel.ts";
import type { Desktop, DesktopWindow } from "#platform/desktop/main/contract.ts";

/** The window of that type; a selector picks one of the types that can be open several times. */
export type FindWindow = (
  type: string,
  selector?: Record<string, unknown>,
) => DesktopWindow | undefined;

export interface EnvelopeWindows {
  getWinByType: FindWindow;
  getWinListByType(type: string): readonly DesktopWindow[];
}

/** Any field may be missing: hosted pages write these too. */
interface Envelope {
  targetId?: number;
  targetType?: string;
  targetWinArgs?: Record<string, unknown>;
  targetTypes?: readonly string[];
  /** Ids of windows that are left out. */
  filterContainerID?: readonly number[];
  event?: string;
  payload?: unknown;
}

/** One-way messages from window to window. Without a receiver they are dropped. */
export function relayEnvelopes(
  desktop: Pick<Desktop, "messages" | "windowById">,
  windows: EnvelopeWindows,
): void {
  const { messages } = desktop;

  messages.on(IpcChannel.SEND_TO_WINDOW_BY_ID, (_sender, message) => {
    const envelope = (message ?? {}) as Envelope;
    if (envelope.targetId) deliver(desktop.windowById(envelope.targetId), envelope);
  });

  messages.on(IpcChannel.SEND_TO_WINDOW_BY_TYPE, (_sender, message) => {
    const envelope = (message ?? {}) as Envelope;
    if (Array.isArray(envelope.targetTypes)) {
      const leftOut = envelope.filterContainerID ?? [];
      for (const window of envelope.targetTypes.flatMap((type) => windows.getWinListByType(type)))
        if (!leftOut.includes(window.id)) deliver(window, envelope);
      return;
    }
    if (!envelope.targetType) return;
    const window = windows.getWinByType(envelope.targetType, envelope.targetWinArgs);
    if (window) deliver(window, { ...envelope, targetId: window.id });
  });

  messages.on(IpcChannel.SEND_TO_MYSEFT, (sender, message) => {
    const { event, payload } = (message ?? {}) as Envelope;
    if (event) sender.send(event, payload);
  });
}

function deliver(window: DesktopWindow | undefined, envelope: Envelope): void {
  if (window && !window.isDestroyed) window.send(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, envelope);
}
