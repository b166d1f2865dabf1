import { type ReactNode, useEffect, useEffectEvent, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { closeThis } from "#renderer/base/otherWindows.ts";
import { useMaximized, WindowButtons } from "#renderer/ui/WindowButtons.tsx";

import css from "#renderer/ui/header.module.css";

export interface CommonModalHeaderProps {
  /** When the page knows better than main how its window is called. */
  title?: string;
  subTitle?: ReactNode;
  className?: string;
  /** After the titles. */
  suffix?: ReactNode;
  /** Shows the buttons that minimise and maximise. */
  enableMaxmize?: boolean;
  /** When given, the button follows it instead of the window. */
  maxmized?: boolean;
  onMinimize?(): void;
  onMaxmize?(maximize: boolean): void;
  /** Takes the place of closing. */
  overrideClose?(): void | Promise<void>;
  /** Asked before the window closes; only true lets it. */
  onClose?(): boolean | Promise<boolean>;
}

/** Head of the tool and modal windows: 48 px, and what the window is dragged by. */
export function CommonModalHeader(props: CommonModalHeaderProps) {
  const named = useWindowTitle();
  const { title = named, subTitle = "", className = "", maxmized, onMaxmize } = props;
  const followed = useMaximized();

  const close = async () => {
    if (props.overrideClose) await props.overrideClose();
    else if (!props.onClose || (await props.onClose())) closeThis();
  };
  const leave = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === "Escape" && !isTaken(event)) void close();
  });
  useEffect(() => {
    addEventListener("keydown", seeWhatIsOpen, true);
    addEventListener("keydown", leave);
    return () => {
      removeEventListener("keydown", seeWhatIsOpen, true);
      removeEventListener("keydown", leave);
    };
  }, []);
  const resizing = props.enableMaxmize && {
    onMinimize: props.onMinimize ?? (() => tellMain(IpcChannel.MINIMIZE_CURRENT_WINDOW)),
    onMaximize: () =>
      onMaxmize ? onMaxmize(!followed) : tellMain(IpcChannel.MAXIMIZE_CURRENT_WINDOW),
  };
  return (
    <header className={`custom-modal-header ${css.head} ${className}`} data-drag>
      <h1>{title}</h1>
      {subTitle && <span className="label cut">{subTitle}</span>}
      <div className="grow">{props.suffix}</div>
      <WindowButtons
        maximized={maxmized ?? followed}
        logComponent="common-modal-header"
        logElement="custom-modal-header-icon"
        {...resizing}
        onClose={() => void close()}
      />
    </header>
  );
}

/** Whether something was open that the key closes: by the time that the window hears it, it has. */
let wasOpen = false;

function seeWhatIsOpen(): void {
  const openable = document.querySelectorAll("[role=dialog], [role=listbox], [role=menu]");
  wasOpen = [...openable].some((each) => each.checkVisibility()); // closed lists stay in the page
}

/** What lies open in the page goes first, and who writes a text only leaves its field. */
function isTaken({ defaultPrevented, target }: KeyboardEvent): boolean {
  const writes = target instanceof Element && target.closest("textarea, [contenteditable]");
  if (target instanceof HTMLElement && writes) target.blur();
  return defaultPrevented || wasOpen || Boolean(writes);
}

function useWindowTitle(): string {
  const [title, setTitle] = useState("");
  useEffect(() => {
    void mountArguments.then((given) => setTitle(given.title));
  }, []);
  return title;
}
