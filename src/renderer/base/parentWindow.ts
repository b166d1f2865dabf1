import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { host } from "#platform/desktop/page/host.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** What another window sends: every field is its own word. */
export type WindowPayload = Readonly<Record<string, unknown>>;
export type TakeMessage = (event: string, payload: WindowPayload, fromId: unknown) => void;

/**
 * A child window's line to the window that opened it. Until the mount arguments are here it has no
 * parent, and what it says is lost. Import this in the page's first script.
 */
export const parentWindow = {
  /** Contents ids, as messages between windows name them. */
  ownId: -1,
  id: -1,

  send(event: string, payload: object): void {
    const { id: targetId, ownId: fromId } = parentWindow;
    host.post(IpcChannel.SEND_TO_WINDOW_BY_ID, { targetId, fromId, event, payload });
  },

  /** Hears what other windows send to this one. Returns what ends it. */
  on(take: TakeMessage): () => void {
    return host.on(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, (message) => {
      const { event, payload, fromId } = (message ?? {}) as Record<string, unknown>;
      take(String(event), (payload ?? {}) as WindowPayload, fromId);
    });
  },

  /** A window that was prepared ahead for any page hands over the mount arguments on this word. */
  announce(): void {
    const event = IpcChannel.EVENT_CHILD_WINDOW_MOUNTED;
    host.post(IpcChannel.SEND_TO_MYSEFT, { event, payload: {} });
  },
};

void mountArguments.then(({ pageData, webContentId }) => {
  rendererLogger.info(IpcChannel.WINDOW_ONMOUNT_ARGS, JSON.stringify({ pageData, webContentId }));
  parentWindow.ownId = webContentId;
  parentWindow.id = Number(pageData["parentWindowId"] ?? pageData["fromId"] ?? -1);
});
