/** What a media source reports. */
export const MediaStateEvent = {
  MediaStart: "MediaStart",
  MediaStartRendering: "MediaStartRendering",
  MediaStop: "MediaStop",
  MediaPause: "MediaPause",
  MediaEnd: "MediaEnd",
  MediaNext: "MediaNext",
  MediaError: "MediaError",
} as const;
export type MediaStateEvent = (typeof MediaStateEvent)[keyof typeof MediaStateEvent];
