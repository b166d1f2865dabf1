import { usesContainerWindow } from "#common/mainWindow.ts";
import { seenSystem } from "#common/seenSystem.ts";
import { localStore } from "#renderer/base/stores.ts";

/** Where this page runs, as the rules that switch features on and off ask for it. */

const { platform, release } = seenSystem as { platform: string; release: string };

export const isWindows = platform === "win32";
export const isWin7 = release.startsWith("6.1");
export const isWin10 = release.startsWith("10.0");
export const isWin7or8 = isWindows && /^6\.[12]/.test(release);

export const useContainerWindow = usesContainerWindow(localStore);
