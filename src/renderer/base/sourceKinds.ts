import { SourceType } from "#common/sourceType.ts";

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
