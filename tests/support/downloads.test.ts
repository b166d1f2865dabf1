/*
 * Orders downloads from the workbench page and checks the messages that come back, the files on
 * disk and the requests that reach a small file server. One test carries its state through three
 * stages: a task with a missing file, tasks that outlive the page that ordered them, and a task
 * cut off by the end of the program. The paced files keep a download running long enough to be
 * interrupted.
 */
import { randomBytes } from "node:crypto";
import { existsSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";

import type { Page } from "playwright-core";
import { expect } from "vitest";

import {
  DownloadTaskEvent,
  type DownloadTaskMessage,
  DownloadTaskState,
} from "#common/downloadTask.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";

import { type Program, RESTARTS, test } from "../program.ts";
import { losePage } from "../workbenchHost.ts";
import { serveFiles } from "./fileServer.ts";

/** The workbench, once downloads are served. */
async function workbench(program: Program): Promise<Page> {
  const page = await program.window(WindowType.STREAMING);
  await expect.poll(() => program.stored("config")[StoreKey.SUPPORT_SERVER_PORT]).toBeTruthy();
  return page;
}

/** Sends a message about a download and keeps everything that comes back. */
async function follow(program: Program, page: Page) {
  const host = await program.shellOf(page);
  // The list lives in the page and fills there; only a handle comes back. It has to be set up
  // before a message is sent, or the first answers are missed, and it is lost with the page, so a
  // page that comes back needs a new call.
  const heard = await host.evaluateHandle((line, channel) => {
    const messages: unknown[] = [];
    line.on(channel, (message) => messages.push(message));
    return messages;
  }, IpcChannel.EVENT_DOWNLOAD_TASK);
  return {
    send: (message: DownloadTaskMessage) =>
      host.evaluate((line, [channel, sent]) => line.post(channel, sent), [
        IpcChannel.EVENT_DOWNLOAD_TASK,
        message,
      ] as const),
    // Fetches the list as it stands at this moment, so a poll sees messages that have arrived
    // since.
    heard: async (event: DownloadTaskEvent) =>
      ((await heard.jsonValue()) as DownloadTaskMessage[])
        .filter((message) => message.event === event)
        .map(({ payload }) => payload),
  };
}

test(
  "a download names what is missing, stops when told, and goes on after the program's end",
  async ({ program }) => {
    // Random bytes, so that a piece that is lost, doubled or put in the wrong place shows in the
    // comparison.
    const content = randomBytes(200_000);
    const origin = await serveFiles({
      "good.png": { content },
      "slow.mp4": { content, pace: 300 },
      "endless.mp4": { content, pace: 3000 },
    });
    // Each name becomes the id of a file. "copy of slow.mp4" keeps its id but gets the address of
    // slow.mp4, which puts one address into a task twice. The folder is that of the task unless
    // another is named.
    const add = (taskId: string, names: string, folder = taskId): DownloadTaskMessage => ({
      event: DownloadTaskEvent.RENDER_TO_MAIN_ADD_TASK,
      payload: {
        taskId,
        targetDir: join(program.data, folder),
        files: names
          .split(", ")
          .map((id) => ({ id, cdn: origin.address(id.replace("copy of ", "")) })),
        config: { isSendSupportInfo: true },
      },
    });
    const fileOf = (taskId: string, name: string) => join(program.data, taskId, name);

    await program.signIn();
    await expect.poll(() => program.isOpen(WindowType.LOGIN)).toBe(false);
    const page = await workbench(program);
    let line = await follow(program, page);
    await line.send(add("three", "good.png, missing.png, slow.mp4, copy of slow.mp4"));
    await line.send(add("three", "good.png")); // refused, and the running one left alone
    // One end with the files of the first order: had the second been taken, the lists would differ
    // or another end would follow.
    const ends = () => line.heard(DownloadTaskEvent.MAIN_TO_RENDER_TASK_END);
    await expect.poll(ends).toEqual([
      {
        taskId: "three",
        finishTask: ["good.png", "slow.mp4", "copy of slow.mp4"],
        errorTask: ["missing.png"],
        stopTask: [],
      },
    ]);
    expect(readFileSync(fileOf("three", "slow.mp4")).equals(content)).toBe(true);
    // Reads the variable line at each call, and so follows the new page once that is replaced.
    // Status messages that carry no state are passed over.
    const states = async (taskId: string) =>
      (await line.heard(DownloadTaskEvent.MAIN_TO_RENDER_TASK_STATUS)).flatMap((status) =>
        "state" in status && status.taskId === taskId ? [status.state] : [],
      );
    const { RUNNING, ERROR, FINISHED, STOP } = DownloadTaskState;
    // The missing file reports an error on the way, and the task still goes on to finish the
    // others.
    expect(await states("three")).toEqual([RUNNING, ERROR, FINISHED]);

    // a page that comes back follows what it had begun, or has it anew in another folder
    await line.send(add("stopped", "endless.mp4"));
    await line.send(add("moved", "endless.mp4"));
    // A file grows under this name and gets its own only when it is complete.
    const partIn = (folder: string) => existsSync(fileOf(folder, "endless.mp4.part"));
    await expect.poll(() => partIn("stopped") && partIn("moved")).toBe(true);
    // The new line starts with an empty list, so the states checked below are those told since the
    // page came back.
    line = await follow(program, await losePage(program, page));
    await line.send(add("stopped", "endless.mp4"));
    await line.send(add("moved", "endless.mp4", "elsewhere"));
    await expect.poll(() => partIn("elsewhere")).toBe(true);
    // a stop leaves nothing that looks like a file
    for (const taskId of ["stopped", "moved"])
      await line.send({ event: DownloadTaskEvent.RENDER_TO_MAIN_STOP_TASK, payload: { taskId } });
    // Ordered again into the same folder, the task was still running and is simply followed: no
    // stop comes before the one asked for.
    await expect.poll(() => states("stopped")).toEqual([RUNNING, STOP]);
    // The other folder makes it a new download: the old one stops, the new one runs, and then
    // comes the stop asked for.
    await expect.poll(() => states("moved")).toEqual([STOP, RUNNING, STOP]);
    expect(existsSync(fileOf("stopped", "endless.mp4"))).toBe(false);

    // the program ends in the middle
    const half = fileOf("half", "slow.mp4.part");
    await line.send(add("half", "slow.mp4"));
    // Zero as long as the part does not exist, so the poll waits until some bytes are on disk and
    // there is something to go on from.
    const arrived = () => (existsSync(half) ? statSync(half).size : 0);
    await expect.poll(arrived).toBeGreaterThan(0);
    // Killed outright, the program gets no chance to tidy up or to note where it was. After the
    // start nobody orders the file again; the program has to take it up by itself.
    await program.end("SIGKILL");
    await program.start();
    await expect.poll(() => existsSync(fileOf("half", "slow.mp4"))).toBe(true);
    expect(readFileSync(fileOf("half", "slow.mp4")).equals(content)).toBe(true);
    // The last request asks for a range with an open end, as in "slow.mp4 bytes=50000-": what had
    // arrived is kept and the rest is fetched.
    expect(origin.asked.at(-1)).toMatch(/^slow.mp4 bytes=\d+-$/);
    origin.close();
  },
  RESTARTS,
);
