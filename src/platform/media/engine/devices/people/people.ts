import { settings } from "#common/settings.ts";
import figure from "#platform/media/engine/devices/people/figure.webm?url";
import portrait from "#platform/media/engine/devices/people/portrait.webm?url";
import type { Device } from "#platform/media/programme/running.ts";

/**
 * Short films of somebody who moves and talks, again and again: cameras for machines that have none. They were
 * rendered from a drawn person of MakeHuman, whose pictures are free for any use.
 */
const films: Readonly<Record<string, { readonly name: string; readonly film: string }>> = {
  "stand-in-portrait": { name: "Stand-in portrait", film: portrait },
  "stand-in-figure": { name: "Stand-in figure", film: figure },
};

/** None unless the settings ask for stand-in devices. */
export const standInCameras: readonly Device[] = settings.standInDevices
  ? Object.entries(films).map(([id, { name }]) => ({ id, name }))
  : [];

/** The film that plays for a camera's setting; nothing for a real camera. */
export function standInFilm(device: string): string | undefined {
  const camera = standInCameras.find(({ id, name }) => device === id || device.startsWith(name));
  return camera && films[camera.id]?.film;
}

export async function playFilm(film: string): Promise<MediaStream> {
  const video = document.createElement("video");
  video.muted = true;
  video.loop = true;
  video.src = film;
  await video.play();
  const stream = (video as unknown as { captureStream(): MediaStream }).captureStream();
  // a track that is stopped tells nobody
  const watch = setInterval(() => {
    if (stream.active) return;
    clearInterval(watch);
    video.pause();
    video.removeAttribute("src");
    video.load();
  }, 1000);
  return stream;
}
