import { client } from "#platform/media/client/pageClient.ts";

/**
 * Shows what the engine puts into this window: preview, projections, level meters. They lie beneath the
 * page's content, so a page leaves their places without a background. Every page that may show one
 * calls this once; the answer ends it.
 */
export function showLivePictures(): () => void {
  return client.ShowSurfaces();
}

/** The newest picture of a source after its filters, under the name that the workbench has told; empty for none. */
export const readSharedFrame = (name: string) => client.SharedMemoryReadFrame(name);

/** A source's raw picture in a page's own `<video>`, which needs `autoplay` and `muted`. Returns what ends it. */
export const showSourcePicture = (video: HTMLVideoElement, uuid: string): (() => void) =>
  client.ShowSource(video, uuid);
