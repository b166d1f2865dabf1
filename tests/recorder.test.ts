/*
 * Records the programme four times without a live, once per file format, and has ffprobe judge the
 * files. One picture dropped on the workbench gives the recorder something to film, and the
 * recorder's own window chooses the folder and starts and stops each recording. Two rounds carry
 * an extra trial: during flv the workbench's page is crashed while the service refuses the host's
 * data, during mp4 somebody tries to close the recorder. The files are examined after the last
 * round.
 */
import { execFile } from "node:child_process";
import { mkdirSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify } from "node:util";

import { expect } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { StreamingState } from "#common/streamState.ts";
import { WindowType } from "#common/windowType.ts";

import { test } from "./program.ts";
import { brings, dropFiles, drawPicture, mediaFolder, signedIn, soon } from "./workbenchHost.ts";

const media = mediaFolder();

const run = promisify(execFile);

/** Kinds of streams and length, as a player finds them. */
async function probe(file: string) {
  const entries = "stream=codec_type:format=duration";
  const { stdout } = await run("ffprobe", [
    "-v",
    "error",
    "-show_entries",
    entries,
    "-of",
    "json",
    file,
  ]);
  const { streams, format } = JSON.parse(stdout) as {
    streams: { codec_type: string }[];
    format: { duration?: string };
  };
  // Sorted, since containers may list sound and picture in either order. A file without a duration
  // gives NaN, which fails the comparison with 3 below, so an unfinished file cannot pass.
  return {
    kinds: streams.map(({ codec_type }) => codec_type).toSorted((a, b) => (a < b ? -1 : 1)),
    seconds: Number(format.duration),
  };
}

test(
  "without a live the programme is recorded into a file that plays, in each format",
  { timeout: 300_000 },
  async ({ program }) => {
    const page = await signedIn(program);
    const picture = join(media, "picture.png");
    await drawPicture(picture, [200, 40, 40], 720, 1280);
    await dropFiles(page, [picture]);
    const host = await program.shellOf(page);
    await host.evaluate(
      ({ post }, channel) => post(channel, {}),
      IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE,
    );
    // Not a constant: the flv round connects anew, and pages got through the old connection are of
    // no use afterwards.
    let window = await program.window(WindowType.LIVE_RECORDER);
    const folder = join(media, "films");
    mkdirSync(folder);
    await window.getByRole("button", { name: "选择文件夹" }).click(soon);
    // The answer is a file for which the chooser's script waits, so it may come after the click
    // that opens the chooser.
    program.chooseFolder(folder);
    const target = window.getByRole("textbox", { name: "录制地址" });
    await expect.poll(() => target.inputValue(), soon).toBe(folder);

    for (const format of ["flv", "mp4", "mov", "mkv"]) {
      await window.getByRole("combobox", { name: "录制格式" }).click(soon);
      await window.getByRole("option", { name: format }).click();
      await window.getByRole("button", { name: "开始录制" }).click(soon);
      await window.getByText(/录制中 \d/).waitFor(soon);
      await window.screenshot({ path: "test-results/recorder.png" });
      if (format === "flv") {
        // it goes on without the workbench's page, and the program must not end meanwhile, nor
        // ask for a login because the service is down just then
        await program.service("addFault", { call: "getUserSimple", answer: "FAILED", times: 1e4 });
        // Splitting gives one part more than there are matches, which does not matter here: two
        // matches give 3, a third gives 4, and just the growth by one is compared.
        const loads = () => program.log.split("DomReady streaming").length;
        const loaded = loads();
        const session = await page.context().newCDPSession(page);
        // Not awaited, because the process that would answer is the one that dies; the
        // connection's failure is swallowed for the same reason.
        void session.send("Page.crash").catch(() => {});
        // Read from the main process's log, as the present connection does not learn of the page
        // that replaces the crashed one. Connecting before that page is there could find the dead
        // one.
        await expect.poll(loads, soon).toBe(loaded + 1);
        await program.connect();
        const workbench = await program.window(WindowType.STREAMING);
        await workbench.getByRole("button", { name: "混音器" }).waitFor(soon); // it has its engine
        const log = join(program.folders.logs, "renderer.log");
        await expect.poll(() => readFileSync(log, "utf8"), soon).toContain("[streaming]登陆失败");
        await program.service("clearFaults");
        const { RECORDING_STARTED } = StreamingState;
        const status = () => program.stored("config")[StoreKey.RECORD_STATUS];
        // The recording has to be still marked as running after the new page has loaded and failed
        // to sign in.
        await expect.poll(status).toBe(RECORDING_STARTED);
        window = await program.window(WindowType.LIVE_RECORDER);
      }
      if (format === "mp4") {
        const close = window.getByRole("button", { name: "关闭" });
        await brings(window, () => close.click(), "录制中，请结束录制再关闭页面");
      }
      // Gives each film about four seconds, so that the check for more than three at the end
      // leaves room for a slow start or end.
      await sleep(4000);
      await window.getByRole("button", { name: "结束录制" }).click(soon);
      await window.getByRole("button", { name: "开始录制" }).waitFor(soon);
      await window.getByText("已保存到录制地址").waitFor(soon);
    }
    const files = readdirSync(folder);
    // Four starts must leave exactly four files; a second flv, begun when the workbench came back,
    // would fail here.
    expect(files.map((name) => name.split(".").at(-1))).toEqual(["flv", "mp4", "mov", "mkv"]);
    for (const name of files) {
      const { kinds, seconds } = await probe(join(folder, name));
      expect({ name, kinds }).toEqual({ name, kinds: ["audio", "video"] });
      expect(seconds).toBeGreaterThan(3);
    }
    expect(program.isOpen(WindowType.LOGIN)).toBe(false);
    await window.getByRole("button", { name: "关闭" }).click();
    await expect.poll(() => program.isOpen(WindowType.LIVE_RECORDER), soon).toBe(false);
  },
);
