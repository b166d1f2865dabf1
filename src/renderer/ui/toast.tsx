import { notifications } from "@mantine/notifications";
import { CheckCircleIcon, InfoIcon, WarningCircleIcon, WarningIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import { steadyNow } from "#common/steadyNow.ts";

const KINDS = {
  info: { color: "var(--soft)", icon: InfoIcon },
  success: { color: "var(--ok)", icon: CheckCircleIcon },
  warning: { color: "var(--warn)", icon: WarningIcon },
  error: { color: "var(--danger)", icon: WarningCircleIcon },
} as const;

export interface ToastOptions {
  /** A later toast with the same key takes the place of this one. */
  key?: string;
  /** What it tells of: news on that takes the place of all that was said on it before, under whatever key. */
  about?: string;
  /**
   * Errors stay 6 s, all others 3. With 0 it stays until it is closed: for trouble that goes on, and whoever
   * tells of it closes it when it is over.
   */
  seconds?: number;
  onClose?(): void;
}

type Show = (message: ReactNode, options?: ToastOptions) => void;

/** One sentence in the head of the window. */
export const toast: Record<keyof typeof KINDS, Show> & {
  /** What stands under that key, and all that tells of that. */
  close(keyOrMatter: string): void;
} = {
  info: showAs("info"),
  success: showAs("success"),
  warning: showAs("warning"),
  error: showAs("error"),
  close: closeAll,
};

export const MOST_TOASTS = 3;
/** Who moves the mouse over a toast reads it still, or wants its button; no longer than that, all in all. */
const READ_ON = 2000;
const LONGEST_MORE = 10_000;

interface Shown {
  readonly id: string;
  readonly about: string | undefined;
  readonly stays: boolean;
}

/** What stands under which key now, the oldest first. */
const shown = new Map<unknown, Shown>();

function close(place: unknown): void {
  const one = shown.get(place);
  if (one) notifications.hide(one.id);
  shown.delete(place);
}

function closeAll(keyOrMatter: unknown): void {
  for (const [place, { about }] of shown)
    if (place === keyOrMatter || about === keyOrMatter) close(place);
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
  return (message, { key, about, seconds = kind === "error" ? 6 : 3, onClose } = {}) => {
    const place = key ?? about ?? message;
    close(place); // the same news stands once
    if (about !== undefined) closeAll(about);
    makeRoom();
    const stays = seconds === 0;
    // each lives from its first moment, covered by others or not; the library's own clock stands still meanwhile
    const clock = lifetime(seconds * 1000, () => notifications.hide(id));
    const id = notifications.show({
      message,
      color,
      icon: <Sign size={20} weight="fill" />,
      autoClose: false,
      withCloseButton: stays || seconds > 6,
      onPointerMove: clock.prolong,
      onFocus: clock.prolong,
      onClose() {
        clock.end();
        if (shown.get(place)?.id === id) shown.delete(place);
        onClose?.();
      },
    });
    shown.set(place, { id, about, stays });
  };
}

/** Without an end for 0 milliseconds. */
function lifetime(milliseconds: number, onOver: () => void) {
  let over = steadyNow() + milliseconds;
  const latest = over + LONGEST_MORE;
  let timer = milliseconds > 0 ? setTimeout(onOver, milliseconds) : undefined;
  return {
    prolong() {
      const next = steadyNow() + READ_ON;
      if (timer === undefined || next <= over || next > latest) return;
      over = next;
      clearTimeout(timer);
      timer = setTimeout(onOver, READ_ON);
    },
    end: () => clearTimeout(timer),
  };
}
