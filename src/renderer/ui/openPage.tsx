import type { ReactNode } from "react";

import "#renderer/base/rendererLogger.ts"; // catches the page's errors from here on
import { createRoot } from "react-dom/client";

import { IpcChannel } from "#common/ipcChannel.ts";
import { pageAlert } from "#gateway/client/sessionExpiry.ts";
import { installVgateGlobal } from "#gateway/client/vgateGlobal.ts";
import { serveWindow } from "#platform/desktop/page/windowFrame.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { pageType } from "#renderer/base/pageType.ts";
import { registerRuntimeAssetsPrepared } from "#renderer/base/registerRuntimeAssetsPrepared.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { UserGuide } from "#renderer/ui/guide/UserGuide.tsx";
import { sendPageView } from "#telemetry/pageAnalytics.ts";

/**
 * All that a tool window's main.tsx does: puts the page into its window, with what every page needs, from
 * the gateway for modules of the service to the guides for the host.
 */
export function openPage(page: ReactNode): void {
  registerRuntimeAssetsPrepared();
  installVgateGlobal();
  mount(
    <>
      {page}
      <UserGuide pageId={pageType} />
    </>,
  );
  // a window that was prepared ahead for any page hands over the mount arguments on this word
  const event = IpcChannel.EVENT_CHILD_WINDOW_MOUNTED;
  tellMain(IpcChannel.SEND_TO_MYSEFT, { event, payload: {} });
}

/** For the login and the workbench, which do the rest in their own order. */
export function mount(page: ReactNode): void {
  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no #root.");
  serveWindow();
  sendPageView(appInfo.loginId);
  createRoot(root).render(<Frame>{page}</Frame>);
}

pageAlert.show = async (options) => {
  await confirm({ ...options, closable: false });
};
