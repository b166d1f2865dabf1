/*
 * Has the engine play the contest's opening video over the preview, measured anew at each call.
 * The window and rectangle are set before the video starts.
 */
import { settings } from "#common/settings.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { PREVIEW_STAGE_ID } from "#renderer/base/elementIds.ts";
import { idOf } from "#renderer/base/otherWindows.ts";
import { ownWindow } from "#streaming/state/ownWindow.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Plays over the pictures when a contest begins. */
export function playStartVideo(): void {
  const streamSdk = startedEngine();
  const stage = document.getElementById(PREVIEW_STAGE_ID)?.getBoundingClientRect();
  // Without a stage in the page there is no place to play, and the engine is left alone.
  if (!stage) return;
  const handle = idOf(ownWindow);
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
