/*
 * Drives a CameraDevice against a getUserMedia that first rejects and later gives a stream. The
 * stub tools write down each event and each feed, so the test can compare what the host was told
 * with what is shown.
 */
import { expect, test, vi } from "vitest";

import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import { CameraDevice } from "#platform/media/engine/devices/camera.ts";
import type { DeviceTools } from "#platform/media/engine/devices/device.ts";
import { SharedCaptures } from "#platform/media/engine/devices/sharedCaptures.ts";
import { newSource } from "#platform/media/programme/programme.ts";

test("a camera that another program holds is told of once, and comes when it is free", async () => {
  const events: unknown[][] = [];
  const feeds: unknown[] = [];
  const tools = {
    event: (...event: unknown[]) => events.push(event),
    showFeed: (id?: string) => feeds.push(id),
    facts: () => {},
  };
  // The name decides the result: NotReadableError is told as "inuse", another failure as "error".
  const held = new DOMException("Could not start video source", "NotReadableError");
  const open = vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(held);
  const captures = new SharedCaptures(
    () => {},
    () => {},
  );
  const camera = new CameraDevice(tools as unknown as DeviceTools, captures);
  const source = newSource("camera", SourceType.CAMERA, "camera");
  const seen = { isShown: true, isBesideLive: true };
  camera.update({ source, filters: [], ...seen, fps: 25, isInCall: false });

  const told = [[NativeCallbackType.CAMERA_CONNECT, { method: "CameraConnect", result: "inuse" }]];
  await expect.poll(() => events).toEqual(told);
  // A second call shows that tries go on, while the list of events still has one entry.
  await expect.poll(() => open.mock.calls.length).toBeGreaterThan(1);
  expect([events, feeds.at(-1)]).toEqual([told, undefined]);

  // A drawn canvas stands in for the camera hardware and gives a real video stream.
  const canvas = document.createElement("canvas");
  canvas.getContext("2d")?.fillRect(0, 0, 10, 10);
  open.mockResolvedValue(canvas.captureStream(25));
  camera.refresh();
  await expect.poll(() => feeds.at(-1)).toBeTruthy();
  camera.close();
  open.mockRestore();
});
