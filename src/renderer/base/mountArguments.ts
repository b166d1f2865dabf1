import { IpcChannel } from "#common/ipcChannel.ts";
import { hearMain } from "#renderer/base/mainProcess.ts";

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
  const end = hearMain(IpcChannel.WINDOW_ONMOUNT_ARGS, (given) => {
    end();
    resolve({ title: "", ...given });
  });
});
