import { shell } from "#platform/desktop/page/shell.ts";

/**
 * A foreign page inside one of ours: a sandboxed frame with a process of its own. It sees nothing of
 * the page around it but `guestBridge.sendMessageToHost(channel, data)`.
 */
export interface Guest {
  load(address: string): void;
  run(script: string): Promise<unknown>;
  /** Ends the listening; the frame belongs to whoever made it. */
  release(): void;
}

export interface GuestEvents {
  /** A navigation is about to start; false keeps the guest where it is. */
  willNavigate?: (address: string) => boolean;
  navigated?: (address: string) => void;
  ready?: () => void;
  /** The guest asked for a new window; none opens. */
  windowAsked?: (address: string) => void;
  message?: (channel: string, data: unknown) => void;
  loadFailed?: (address: string, error: string) => void;
}

export const GUEST_SANDBOX =
  "allow-scripts allow-same-origin allow-forms allow-modals allow-downloads";

let guests = 0;

/** The frame must be in the document, have no address yet, and carry `sandbox={GUEST_SANDBOX}`. */
export function openGuest(frame: HTMLIFrameElement, events: GuestEvents): Guest {
  const id = `guest-${++guests}`;
  frame.dataset["guest"] = id;
  const ends = [
    shell.on("desktop:guest", (guest, event, ...args) => {
      if (guest !== id) return;
      if (event === "willNavigate") {
        const [address, question] = args as [string, number];
        shell.post("desktop:guest-may", question, events.willNavigate?.(address) ?? true);
        return;
      }
      const listener = events[event as keyof GuestEvents] as
        | ((...args: unknown[]) => void)
        | undefined;
      listener?.(...args);
    }),
  ];
  const registered = shell.call("desktop:guest-open", id);
  return {
    load(address) {
      void registered.then(() => {
        frame.src = address;
      });
    },
    run: (script) => registered.then(() => shell.call("desktop:guest-run", id, script)),
    release() {
      for (const end of ends) end();
      shell.post("desktop:guest-close", id);
    },
  };
}
