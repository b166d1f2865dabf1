/** The program and the processes beside it, by the names of their executables. */
export const HELPER_EXECUTABLES = {
  app: "Orvessa直播主播工作台.exe",
  server: "OvliveSDK_Server.exe",
  pyxo: "pyxo_alone.exe",
  yqHandler: "YQHandler.exe",
  silentDownloader: "SilentDownloader.exe",
  d265: "swenc-d265-worker.exe",
  wscript: "OvliveWscript.exe",
} as const;

const { server, pyxo, yqHandler, silentDownloader, d265 } = HELPER_EXECUTABLES;
/** What an earlier run may have left behind, in the order in which it is ended. */
export const START_KILL_PROCESS_NAMES = [d265, yqHandler, silentDownloader, server, pyxo] as const;
export const EXIT_KILL_PROCESS_NAMES = [d265, yqHandler, silentDownloader] as const;
export const OWN_PROCESS_NAMES = Object.values(HELPER_EXECUTABLES);
