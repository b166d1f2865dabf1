/** The browser has one of them at a time: a second one would show the window of the first. */
let last: MediaStreamTrack | undefined;

/**
 * A window that the host picks in his desktop's own list. The track is there before he has picked one; it ends when
 * he picks none, when he stops it there, and with the window.
 */
export async function openDesktopWindow(fps: number): Promise<MediaStream> {
  if (last?.readyState === "live") {
    last.stop();
    last.dispatchEvent(new Event("ended")); // whoever shows it hears nothing else
  }
  const video = { displaySurface: "window", frameRate: fps };
  const stream = await navigator.mediaDevices.getDisplayMedia({ video });
  [last] = stream.getVideoTracks();
  return stream;
}
