import { notifications } from "@mantine/notifications";
import { CheckCircleIcon, InfoIcon, WarningCircleIcon, WarningIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

const KINDS = {
  info: { color: "var(--soft)", icon: InfoIcon },
  success: { color: "var(--ok)", icon: CheckCircleIcon },
  warning: { color: "var(--warn)", icon: WarningIcon },
  error: { color: "var(--danger)", icon: WarningCircleIcon },
} as const;

export interface ToastOptions {
  /** A later toast with the same key takes the place of this one. */
  key?: string;
  /**
   * Errors stay 6 s, all others 3. With 0 it stays until it is closed: for trouble that goes on, and whoever
   * tells of it closes it when it is over.
   */
  seconds?: number;
  onClose?(): void;
}

type Show = (message: ReactNode, options?: ToastOptions) => void;

/** One sentence in the head of the window. */
export const toast: Record<keyof typeof KINDS, Show> & { close(key: string): void } = {
  info: showAs("info"),
  success: showAs("success"),
  warning: showAs("warning"),
  error: showAs("error"),
  close,
};

export const MOST_TOASTS = 3;
/** What stands under which key now, the oldest first. */
const shown = new Map<unknown, { id: string; stays: boolean }>();

function close(place: unknown): void {
  const one = shown.get(place);
  if (one) notifications.hide(one.id);
  shown.delete(place);
}

/** News never waits for the host to close what is old; trouble that goes on is the last to make room. */
function makeRoom(): void {
  if (shown.size < MOST_TOASTS) return;
  const places = [...shown];
  const [place] = places.find(([, { stays }]) => !stays) ?? places[0]!;
  close(place);
}

function showAs(kind: keyof typeof KINDS): Show {
  const { color, icon: Sign } = KINDS[kind];
  return (message, { key, seconds = kind === "error" ? 6 : 3, onClose } = {}) => {
    const place = key ?? message;
    close(place); // the same news stands once
    makeRoom();
    const id = notifications.show({
      message,
      color,
      icon: <Sign size={20} weight="fill" />,
      autoClose: seconds > 0 && seconds * 1000,
      withCloseButton: seconds === 0 || seconds > 6,
      onClose() {
        if (shown.get(place)?.id === id) shown.delete(place);
        onClose?.();
      },
    });
    shown.set(place, { id, stays: seconds === 0 });
  };
}
