import { IpcChannel } from "#common/ipcChannel.ts";
import { VgateChannel } from "#common/mainChannels.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const content = "当前登录状态已失效，请点击确定后重新登录，该操作不会中断直播流程。";
const subContent = "Tips：建议使用独立子账号登录主播工作台";

/** What a caller is told whose call failed for want of a session. */
export const SESSION_EXPIRED = content + subContent;

export interface AlertOptions {
  content: string;
  subContent?: string;
  /** The higher one stands above the page's other alerts. */
  order?: number;
  okText?: string;
}

/** The page's alert: one button; completes when the host dismisses it. The page's frame puts it here. */
export const pageAlert: { show?: (options: AlertOptions) => Promise<void> } = {};

/** Between the alert and the login window. */
const LOGIN_DELAY = 1000;

/**
 * Whether the call comes of what the host has just pressed. A page also asks by itself, again and again: that takes
 * the keyboard from nobody who writes.
 */
const isHostsWish = () =>
  navigator.userActivation.isActive &&
  !document.activeElement?.matches("input, textarea, iframe, [contenteditable]");

/**
 * Tells the host that he must sign in again and opens the small login window, unless another page has
 * done so or he is signing in already: then that comes to the front. Completes when he has dismissed the alert.
 */
export async function askForNewLogin(): Promise<void> {
  if (!(await shell.call(VgateChannel.ClaimLogin, isHostsWish()))) return;
  rendererLogger.info("[Vgate]login window is not exist");
  monitorHolder.monitor?.sendEvent("zdv_login_status_expire", { et: TrackEventType.OTHER });
  await pageAlert.show?.({
    content,
    subContent,
    order: 9999,
    okText: "确定",
  });
  setTimeout(() => tellMain(IpcChannel.LOGIN, { displayType: "card" }), LOGIN_DELAY);
}
