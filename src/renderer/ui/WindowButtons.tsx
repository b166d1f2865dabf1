import { ActionIcon } from "@mantine/core";
import { useEffect, useState } from "react";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { hearMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { Icon } from "#renderer/ui/Icon.tsx";
import type { IconName } from "#renderer/ui/iconName.ts";

import css from "#renderer/ui/header.module.css";

/** Whether the page's window is maximised: a page loaded anew sees it by its size, then main tells. */
export function useMaximized(): boolean {
  const [maximized, setMaximized] = useState(
    () => innerWidth >= screen.availWidth && innerHeight >= screen.availHeight,
  );
  useEffect(
    () =>
      hearMain(IpcChannel.MESSAGE_FROM_WINDOW, (message) => {
        rendererLogger.info(IpcChannel.MESSAGE_FROM_WINDOW, JSON.stringify(message));
        const { event } = message;
        if (event === WindowEvent.EVENT_WINDOW_MAXIMIZE) setMaximized(true);
        if (event === WindowEvent.EVENT_WINDOW_UNMAXIMIZE) setMaximized(false);
      }),
    [],
  );
  return maximized;
}

/** Minimise, maximise and close, as far as the window can do them. */
export function WindowButtons(props: {
  maximized: boolean;
  /** The part of the analytics labels before the button's name. */
  logComponent: string;
  logElement: string;
  onMinimize?: (() => void) | undefined;
  onMaximize?: (() => void) | undefined;
  onClose(): void;
}) {
  const button = (label: string, icon: IconName, action: string, onClick: () => void) => (
    <ActionIcon
      radius={0}
      aria-label={label}
      data-close={icon === "global-close" || undefined}
      data-ovralog-c={props.logComponent}
      data-ovralog-d={`${props.logComponent}__${props.logElement}__${action}`}
      onClick={onClick}
    >
      <Icon type={icon} width={16} height={16} />
    </ActionIcon>
  );
  const { maximized, onMinimize, onMaximize } = props;
  return (
    <div className={css.buttons}>
      {onMinimize && button("最小化", "minimize", "handleMinimize", onMinimize)}
      {onMaximize &&
        button(
          maximized ? "还原" : "最大化",
          maximized ? "maxmized" : "maxmize",
          "handleMaxmize",
          onMaximize,
        )}
      {button("关闭", "global-close", "handleClose", props.onClose)}
    </div>
  );
}
