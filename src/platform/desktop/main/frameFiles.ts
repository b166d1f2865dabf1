import type { Session } from "#platform/desktop/main/chromium.ts";
import { watchFrame } from "#platform/desktop/main/frameWatch.ts";

/** A frame of another site gets the files that are dragged over it, and the page around it hears nothing. */
const NAME = "tellFiles";

/** Most frames have no use for them: the window's own page may. */
const WATCH_FILES = `addEventListener("dragover", (event) => {
    if (!event.defaultPrevented && event.dataTransfer.types.includes("Files")) ${NAME}("");
  });`;

export const watchFiles = (frame: Session, tell: () => void): Promise<void> =>
  watchFrame(frame, NAME, WATCH_FILES, tell);
