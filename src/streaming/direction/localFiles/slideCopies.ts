import { IpcChannel } from "#common/ipcChannel.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { Source } from "#streaming/sdk/models/source.ts";

const COPIES_AFTER = 1000;
const COPY_TRIES = 20;

/** What each slide show was given last: copies of anything else come too late. */
const newest = new WeakMap<Source, readonly string[]>();

/** Large pictures make a slide show stutter: it gets copies in its own size, once the host is done. */
export function copySlideImagesToSize(source: Source, files: readonly string[]): void {
  newest.set(source, files);
  const isNewest = () => newest.get(source) === files;
  const copy = async (tries: number) => {
    const { width, height } = source.getSize();
    if (!isNewest() || tries === 0) return;
    if (width <= 0 || height <= 0) {
      later(tries - 1); // its pictures are still being read
      return;
    }
    const copies = await askMain(IpcChannel.EVENT_SLIDER_IMAGE_COPY, {
      width,
      height,
      targets: files,
    });
    if (!isNewest() || !Array.isArray(copies)) return;
    source.change({ files: copies.map((value) => ({ value })) });
  };
  const later = (tries: number) =>
    setTimeout(() => {
      copy(tries).catch((error: unknown) => rendererLogger.error("[slider]copy", error));
    }, COPIES_AFTER);
  if (files.length > 0) later(COPY_TRIES);
}
