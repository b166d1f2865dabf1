import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { ServiceEnvironment } from "#common/environment.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { appInfo, isPre } from "#renderer/base/appInfo.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { useContainerWindow } from "#renderer/base/pageSurroundings.ts";
import { localStore } from "#renderer/base/stores.ts";
import {
  CommonHeaderActions,
  type CommonHeaderActionsProps,
} from "#renderer/ui/CommonHeaderActions.tsx";
import { Logo } from "#renderer/ui/Logo.tsx";
import { useMaximized, WindowButtons } from "#renderer/ui/WindowButtons.tsx";

import css from "#renderer/ui/header.module.css";

export interface CommonHeaderProps extends CommonHeaderActionsProps {
  /** When given, the button follows it instead of the window. */
  maxmized?: boolean;
  /** The version that the updater window installs. */
  updateVersion?: string;
  /** Tells main which window closes. */
  args?: object;
}

if (!localStore.get(StoreKey.LIVE_ANCHOR_ENV))
  localStore.set(StoreKey.LIVE_ANCHOR_ENV, ServiceEnvironment.ONLINE);

/**
 * The workbench covers the container window that carries it: its title bar is the one that the host sees,
 * and the buttons there move and close both.
 */
const containerParts: Partial<Record<WindowType, readonly string[]>> = {
  [WindowType.STREAMING_CONTAINER]: ["left", "buttons"],
  [WindowType.LOGIN]: ["actions", "buttons"],
};
const shows = (type: WindowType, part: string) =>
  !useContainerWindow || (containerParts[type]?.includes(part) ?? true);
const carried: readonly WindowType[] = [WindowType.STREAMING, WindowType.SETTLE];

/** Title bar of the main windows: 45 px, and what the window is dragged by. */
export const CommonHeader = observer(function CommonHeader(props: CommonHeaderProps) {
  const { type, user, args, maxmized, updateVersion = "" } = props;
  const followed = useMaximized();
  const userId = user?.userId;
  useEffect(() => {
    if (userId) void user?.getAnchorInfo();
  }, [user, userId]);

  const isUpdater = type === WindowType.CLIENT_UPDATER;
  const pre = isPre() ? "(pre)" : "";
  const isCarried = useContainerWindow && carried.includes(type);
  const closes = type === WindowType.SETTLE ? WindowType.STREAMING : type;
  const moves = isCarried ? { type: WindowType.STREAMING_CONTAINER } : {};
  return (
    <header className={css.bar} data-drag>
      {shows(type, "left") && (
        <>
          <Logo />
          <span className="label">
            {isUpdater ? `${updateVersion}${pre}版本安装` : `${appInfo.version}${pre}`}
          </span>
        </>
      )}
      <div className="grow" />
      {!isUpdater && shows(type, "actions") && <CommonHeaderActions {...props} />}
      {!isUpdater && shows(type, "buttons") && (
        <WindowButtons
          maximized={maxmized ?? followed}
          logComponent="common-header"
          logElement="common-header-window-tool-icon"
          onMinimize={() => tellMain(IpcChannel.MINIMIZE_CURRENT_WINDOW, moves)}
          onMaximize={() => tellMain(IpcChannel.MAXIMIZE_CURRENT_WINDOW, moves)}
          onClose={() => closeWindow({ type: closes, ...moves }, args)}
        />
      )}
    </header>
  );
});
