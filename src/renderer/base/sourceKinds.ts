import { SourceType } from "#common/sources.ts";

const CAPTURE_DEVICES: readonly unknown[] = [
  SourceType.AUDIO_INPUT,
  SourceType.CAMERA,
  SourceType.DECKLINK,
  SourceType.MOBILE_CAMERA,
];

/** Whether a source of that type takes its content from a device's input. */
export const isCaptureDeviceSource = (type: unknown) => CAPTURE_DEVICES.includes(type);

/** Devices and media files. */
export const isMediaDeviceSource = (type: unknown) =>
  isCaptureDeviceSource(type) || type === SourceType.AUDIO_OUTPUT || type === SourceType.MEDIA;

/** A camera of this machine or a phone's. */
export const isCameraType = (type: unknown) =>
  type === SourceType.CAMERA || type === SourceType.MOBILE_CAMERA;
