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
  /** 0 keeps it until the host closes it. Errors are kept, all others go after 3 s. */
  seconds?: number;
  onClose?(): void;
}

type Show = (message: ReactNode, options?: ToastOptions) => void;

/** One sentence over the page. */
export const toast: Record<keyof typeof KINDS, Show> & {
  close(key: string): void;
  /** In pixels from the window's edges. With a width they stand at its right instead of its middle. */
  config(options: { top?: number; right?: number; width?: number }): void;
} = {
  info: showAs("info"),
  success: showAs("success"),
  warning: showAs("warning"),
  error: showAs("error"),
  close,
  config(options) {
    const { dataset, style } = document.documentElement;
    for (const [name, length] of Object.entries(options))
      style.setProperty(`--toasts-${name}`, `${length}px`);
    if (options.width !== undefined) dataset["toasts"] = "beside";
  },
};

export const MOST_TOASTS = 3;
/** What stands under which key now, the oldest first. */
const shown = new Map<unknown, string>();

function close(place: unknown): void {
  const id = shown.get(place);
  if (id) notifications.hide(id);
  shown.delete(place);
}

function showAs(kind: keyof typeof KINDS): Show {
  const { color, icon: Sign } = KINDS[kind];
  return (message, { key, seconds = kind === "error" ? 0 : 3, onClose } = {}) => {
    // news never waits for the host to close what is old, and the same news stands once
    const place = key ?? message;
    close(place);
    if (shown.size >= MOST_TOASTS) close(shown.keys().next().value);
    const id = notifications.show({
      message,
      color,
      icon: <Sign size={22} weight="fill" />,
      autoClose: seconds > 0 && seconds * 1000,
      withCloseButton: seconds === 0 || seconds > 3,
      onClose() {
        if (shown.get(place) === id) shown.delete(place);
        onClose?.();
      },
    });
    shown.set(place, id);
  };
}
