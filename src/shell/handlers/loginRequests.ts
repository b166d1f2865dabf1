import { DeepLinkChannel, IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";

/** Signing in and out, and the end of the program on a page's wish. */
export function loginAnswers(around: HandlerSurroundings) {
  const {
    desktop,
    deepLinks,
    windows,
    stores: { localStore },
    mainErrorTracker,
    log,
    support,
    updater,
    crashReporter,
    exit,
  } = around;
  const tag = "[ipc main handler]";

  return {
    [IpcChannel.LOGIN]([options]) {
      log.info(tag, "LOGIN", options);
      localStore.delete(StoreKey.LOGIN_COOKIE);
      const open = windows.getWinByType(WindowType.LOGIN);
      log.info(open ? `${tag} switch LOGIN` : `${tag} create login`);
      if (open) open.show();
      else windows.createWindow(WindowType.LOGIN, { ...options });
    },

    [IpcChannel.LOGIN_SUCCESS]({ userId, username }) {
      const version = textOf(localStore.get(StoreKey.APP_VERSION));
      const uid = textOf(userId ?? localStore.get(StoreKey.LOGIN_ID));
      const name = textOf(username ?? localStore.get(StoreKey.LOGIN_NAME));
      mainErrorTracker.setConfig({ version, uid, username: name });
      crashReporter.addExtraParameters({ userId: uid, USER_IDENTIFIER: uid });
      log.info(tag, IpcChannel.LOGIN_SUCCESS, version, uid);
      if (localStore.isOn(StoreKey.APP_READY)) {
        localStore.set(StoreKey.APP_READY, false);
        log.info("app ready pv");
        mainErrorTracker.logPv();
      }
      desktop.cookies
        .get({ domain: settings.domain })
        .then((cookies) => {
          localStore.set(StoreKey.LOGIN_COOKIE, cookies);
          support.syncCookie();
        })
        .catch((error: unknown) => log.error(tag, "the login's cookies are not kept", error));
      localStore.set(StoreKey.LOGIN, false);
      const { behindLogin } = windows;
      windows.behindLogin = undefined;

      const host = windows.isContainerMode ? WindowType.STREAMING_CONTAINER : WindowType.STREAMING;
      const workbench = windows.getWinByType(host);
      if (!workbench) {
        windows.createWindow(host); // the login window closes as it comes up
        return;
      }
      if (workbench === behindLogin) {
        // it began for nobody; the login stays until there is something to see
        windows.showWhenPainted(workbench);
        workbench.reload();
        return;
      }
      // before the login window goes: the last window to be seen takes the program with it
      if (!workbench.isVisible) windows.showAtOnce(workbench);
      windows.closeWindow(WindowType.LOGIN_REDIRECT);
      windows.closeWindow(WindowType.LOGIN);
    },

    [IpcChannel.LOGOUT]() {
      log.info(tag, IpcChannel.LOGOUT);
      windows.logoutCloseAll();
    },
    async [IpcChannel.VERSION_UPDATE_ACTION]() {
      log.info(tag, IpcChannel.VERSION_UPDATE_ACTION);
      const isInstalled = await updater.install();
      if (isInstalled) exit({ relaunch: process.argv });
      return isInstalled;
    },
    [IpcChannel.APP_RELAUNCH]() {
      log.info(tag, IpcChannel.APP_RELAUNCH);
      exit({ relaunch: process.argv });
    },
    [IpcChannel.APP_EXIT]() {
      log.info(tag, IpcChannel.APP_EXIT);
      exit();
    },
    [DeepLinkChannel.SCHEMA_SET_CAN]: ({ type, can }, { window }) =>
      deepLinks.setCan(type, can, window),
    [DeepLinkChannel.SCHEMA_LEAVE]: () => deepLinks.leaveForNext(),
    [DeepLinkChannel.SCHEMA_LOGIN_ID]: ([id], { window }) => deepLinks.expectLogin(id, window),
  } satisfies MainAnswers;
}
