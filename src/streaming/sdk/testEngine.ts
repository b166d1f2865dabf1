/*
 * Puts a test line in place of the media part of the shell, so that a real StreamSdk can run
 * without a main process. Importing the module does this once: channels that begin with "media:"
 * go to `main`, others to the shell's former methods. Engines from `startTestEngine` share that
 * one `main`, so its answers and records carry over from one to the next.
 */
import { TestMain } from "#platform/media/client/testLine.ts";
import { noCall } from "#platform/media/programme/call.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { quietServices } from "#streaming/sdk/quietServices.ts";
import type { EngineServices } from "#streaming/sdk/services.ts";
import { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** For tests: main's part of the engine, the same for every engine that a test page starts. */
export const main = new TestMain();
main.answers["adapters"] = [];
main.answers["screens"] = [];
main.answers["linkMic"] = { ret: false, ret_code: 0, room: noCall.room };

const { line } = main;
const isMedia = (channel: string) => channel.startsWith("media:");
/**
 * Copied before the methods are replaced; otherwise a channel outside media would call the new
 * method again without end.
 */
const others = { ...fakeShell };
Object.assign(fakeShell, {
  post: (channel, ...args) => (isMedia(channel) ? line : others).post(channel, ...args),
  call: (channel, ...args) => (isMedia(channel) ? line : others).call(channel, ...args),
  callSync: (channel, ...args) => (isMedia(channel) ? line : others).callSync(channel, ...args),
  on: (channel, listener) => (isMedia(channel) ? line : others).on(channel, listener),
} satisfies typeof line);

/**
 * Services that a test passes replace the quiet ones of the same name.
 */
export function startTestEngine(services: Partial<EngineServices> = {}): StreamSdk {
  const config = { isProd: false, userId: "1", mainUserId: "1", nodeSdkConfig: {} };
  return new StreamSdk(config, {}, { ...quietServices, ...services });
}

/** A workbench's store that keeps nothing. */
export const noStore = {
  setAudioPlayerSourceId() {},
  addAudioSourceCallback() {},
  setAudioMaterialPlayerSourceId() {},
  addAudioMaterialSourceCallback() {},
};
