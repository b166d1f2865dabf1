import { IpcChannel } from "#common/ipcChannel.ts";
import { shell } from "#platform/desktop/page/shell.ts";

/** What this window was opened with. The opener chose `pageData`: nothing in it is sure. */
export interface MountArguments {
  pageData: Readonly<Record<string, unknown>>;
  /** This page's id in messages between windows. */
  webContentId: number;
  /** As the window table names the window. */
  title: string;
}

/** Main sends them while the page's scripts begin, so whoever waits for them imports this with those. */
export const mountArguments = new Promise<MountArguments>((resolve) => {
  const end = shell.on(IpcChannel.WINDOW_ONMOUNT_ARGS, (given) => {
    end();
    const { pageData, webContentId, title = "" } = given as Partial<MountArguments>;
    resolve({ pageData: pageData ?? {}, webContentId: Number(webContentId), title });
  });
});
