import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { PREVIEW_STAGE_ID } from "#renderer/base/elementIds.ts";
import { ownWindow } from "#streaming/state/ownWindow.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Plays over the pictures when a contest begins. */
export function playStartVideo(): void {
  const { streamSdk } = rootStore().streaming;
  const stage = document.getElementById(PREVIEW_STAGE_ID)?.getBoundingClientRect();
  if (!streamSdk || !stage) return;
  const handle = shell.callSync(IpcChannel.GET_WINDOW_HANDLE, { type: ownWindow });
  streamSdk.setGiftShowWindowNum(1);
  streamSdk.setGiftPos(
    0,
    Number(handle),
    1,
    true,
    stage.left,
    stage.top,
    stage.width,
    stage.height,
  );
  streamSdk.startShowGift(
    settings.contestStartVideoAddress,
    `${appInfo.downloadFolder}/pkstartmp4`,
  );
}
