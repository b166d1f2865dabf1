import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";

import { expect, onTestFinished } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";

import { RESTARTS, test } from "./program.ts";
import { signedIn, soon } from "./workbenchHost.ts";

test(
  "a broken store file is kept aside and the program starts",
  async ({ program }) => {
    await program.window(WindowType.LOGIN);
    await program.end();
    const torn = '{ "login-name": "阿禾", ';
    writeFileSync(join(program.folders.userData, "config.json"), torn);
    await program.start();
    await program.window(WindowType.LOGIN);
    expect(program.stored("config")).toMatchObject({ "app-version": "7.21.2" });
    const names = readdirSync(program.folders.userData);
    expect(names).toContainEqual(expect.stringMatching(/^config\.json\.unreadable-/));
  },
  RESTARTS,
);

/** These rightly do something without any field: end the program, ask for a folder. */
const WITHOUT_FIELDS: readonly string[] = [
  IpcChannel.APP_EXIT,
  IpcChannel.APP_RELAUNCH,
  IpcChannel.CLOSE_CURRENT_WINDOW,
  IpcChannel.CLOSE_WINDOW,
  IpcChannel.DOWNLOAD_FILE,
  IpcChannel.LOGIN,
  IpcChannel.LOGIN_SUCCESS,
  IpcChannel.LOGOUT,
  IpcChannel.OPEN_DEV_TOOLS,
];

test("messages with missing or wrong fields do no harm", async ({ program }) => {
  const page = await program.window(WindowType.LOGIN);
  const host = await program.shellOf(page);
  const channels = Object.values(IpcChannel).filter((channel) => !WITHOUT_FIELDS.includes(channel));
  const answered = await host.evaluate((line, names) => {
    const payloads = [undefined, null, 5, "text", {}, [null], { type: {} }, { type: "__proto__" }];
    for (const channel of names) for (const payload of payloads) line.post(channel, payload);
    return line.callSync("get-window-bound", { type: "login" });
  }, channels);
  expect(answered).toMatchObject({ width: expect.any(Number) as number });
});

test("a malformed link is dropped", async ({ program }) => {
  for (const link of ["ovpclive://open?a=%E0%A4%A", "ovpclive://", "://", "ovpclive://check-login"])
    expect(await once(program.launch([link]), "exit")).toEqual([0, null]);
  await expect.poll(() => program.log).toContain("[schema error]");
  expect(program.process?.exitCode).toBeNull();
});

test(
  "a port that is taken is left to its owner",
  async ({ program }) => {
    const page = await program.window(WindowType.LOGIN);
    const taken = Number(new URL(page.url()).port);
    await program.end();
    const owner = createServer().listen(taken, "127.0.0.1");
    onTestFinished(() => void owner.close());
    await program.start();
    const again = await program.window(WindowType.LOGIN);
    expect(Number(new URL(again.url()).port)).not.toBe(taken);
  },
  RESTARTS,
);

test("a data folder that cannot be written is named, in a window too", async ({ program }) => {
  const file = join(program.data, "a-file");
  mkdirSync(program.data, { recursive: true });
  writeFileSync(file, "");
  const launched = program.launch([], { WORKBENCH_DATA: join(file, "folder") });
  const exit = once(launched, "exit");
  const env = { ...process.env, DISPLAY: program.display };
  const found = ["search", "--sync", "--onlyvisible", "--name", "无法启动"];
  // it gives up when some window goes while it looks through all of them
  const activate = () => execFileSync("xdotool", [...found, "windowactivate", "--sync"], { env });
  await expect.poll(() => activate().length).toBe(0);
  execFileSync("xdotool", ["key", "Return"], { env });
  expect(await exit).toEqual([1, null]);
  expect(program.output).toContain(`The data folder ${file}/folder cannot be written`);
});

test(
  "a host whose scenes are damaged on the disk is told so",
  async ({ program }) => {
    await signedIn(program);
    await program.end();
    mkdirSync(program.scenes, { recursive: true });
    for (const name of ["scenes.json", "scenes.previous.json"])
      writeFileSync(join(program.scenes, name), '{"scenes":[');
    await program.start();
    // it has gone again when a slow page is loaded to its end
    const isTold = () =>
      program.pages
        .find((page) => page.url().includes(`/${WindowType.STREAMING}.html`))
        ?.getByText("场景文件已损坏")
        .isVisible();
    await expect.poll(isTold, soon).toBe(true);
  },
  RESTARTS,
);
