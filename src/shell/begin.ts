import { Chromium, type ChromiumOptions, hasDisplay } from "#platform/desktop/main/chromium.ts";
import { countTry } from "#platform/system/installedVersions.ts";
import { endLeftovers } from "#platform/system/leftovers.ts";
import { diskWords, processSigns, programFolders } from "#shell/start/folders.ts";
import { takeInstanceLock } from "#shell/start/instanceLock.ts";
import { ownVersion } from "#shell/start/ownVersion.ts";
import { chooseServicePorts } from "#shell/start/servicePorts.ts";
import { readSettingsFile } from "#shell/start/settingsFile.ts";
import { askHost, tellHost } from "#shell/start/tellHost.ts";

/**
 * The program's first steps. Chromium takes longest to start, so it is started before the program's
 * other modules are loaded; this file imports nothing heavy.
 */
const startTime = Date.now();
const folders = programFolders();
const problem = readSettingsFile(folders.data);
if (problem) {
  console.error(problem.text);
  await tellHost(problem.words);
  process.exit(1);
}
const lock = await takeInstanceLock(folders.data, process.argv, (signal) => {
  console.error("The program is running already but does not answer.");
  const labels = { title: "程序没有响应", yes: "结束并重新打开", no: "取消" };
  return askHost("程序已经打开，但没有响应。是否结束它并重新打开？", labels, signal);
});
if (lock) {
  countTry(folders.versions, ownVersion);
  const leftovers = await endLeftovers(processSigns(folders));
  const headless = !hasDisplay();
  if (headless) console.log("There is no display: the program runs headless, its windows unseen.");
  const chromiumOptions: ChromiumOptions = {
    profile: folders.profile,
    crashFolder: folders.crashLogs,
    headless,
    debugPort: process.env["WORKBENCH_DEBUG_PORT"],
    switches: [
      "--js-flags=--max_old_space_size=4096",
      "--enable-precise-memory-info",
      "--class=Orvessa", // the system's task bar keeps its windows apart from the host's own browser
      // tests bring a camera this way
      ...(process.env["WORKBENCH_BROWSER_SWITCHES"]?.split(" ") ?? []),
    ],
  };
  const chromium = new Chromium(chromiumOptions);
  const letPortsGo = await chooseServicePorts(folders.data);
  const { startLocalService } = await import("#shell/start/localService.ts");
  const localService = startLocalService(folders, letPortsGo);
  const { startProgram } = await import("#shell/program.ts");
  try {
    await startProgram({
      startTime,
      folders,
      lock,
      leftovers,
      chromium,
      chromiumOptions,
      localService,
    });
  } catch (error) {
    const said = chromium.hasEnded ? await chromium.lastWords() : "";
    console.error("The program cannot start:", error, said);
    const sentences = said.replaceAll(/(?<=[.!?]) (?=[A-Z])/g, "\n"); // else as wide as the screen
    const words = said ? `浏览器 Chromium 无法启动：\n${sentences}` : "程序启动失败，请重新打开。";
    await tellHost(diskWords(error) ?? words);
    process.exit(1);
  }
} else {
  console.warn("[App]quit when open second instance");
  process.exit(); // the line to one that hangs is still open
}
