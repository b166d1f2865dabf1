import { IpcChannel } from "#common/windows/ipcChannel.ts";
import { host } from "#platform/desktop/page/host.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** Calls with viewers and with other hosts. None can be made yet: a host who wants one is told. */

const refuse = () => toast.error("暂不支持连麦", { key: "linkmic" });

/** Whether the list of people to call may open is known to the workbench only. Returns what ends it. */
export const listenLinkmicOpenCheck = (): (() => void) =>
  host.on(IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN, refuse);

export const startSingleLinkmic = (_call: object): void => refuse();
export const startMultiLinkmic = (_call: object): void => refuse();
export const startMultiPkLinkmic = (_call: object): void => refuse();
