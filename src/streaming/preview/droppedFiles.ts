import { SourceType } from "#common/sources.ts";
import { pathOf } from "#platform/desktop/page/files.ts";
import { takeFilesOverFrames } from "#platform/desktop/page/filesOverFrames.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { toast } from "#renderer/ui/toast.tsx";
import {
  addLocalFileSource,
  isPictureToAdd,
  isFilmToAdd,
  type LocalFile,
  mayAddSources,
} from "#streaming/direction/newSources/addSources.ts";
import { mayChangePicture } from "#streaming/state/pictureIsThere.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const MOST_FILES = 50;
/** What was wrong with the last files is over with the next. */
const toastKey = { key: "dropped files" };

/** Pictures and videos become sources wherever on the window they are dropped. */
export function takeDroppedFiles(): () => void {
  const drop = (event: DragEvent) => {
    accept(event);
    const files = Array.from(event.dataTransfer?.files ?? []);
    if (files.length > 0 && mayAddSources()) void addFiles(files);
  };
  document.addEventListener("dragover", accept);
  document.addEventListener("drop", drop);
  const leaveFrames = takeFilesOverFrames();
  return () => {
    leaveFrames();
    document.removeEventListener("dragover", accept);
    document.removeEventListener("drop", drop);
  };
}

function accept(event: DragEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

export async function localFilesOf(files: readonly File[]): Promise<LocalFile[]> {
  return Promise.all(
    files.map(async (file) => ({ name: file.name, type: file.type, path: await pathOf(file) })),
  );
}

async function addFiles(dropped: readonly File[]): Promise<void> {
  const droppedAt = Date.now();
  rendererLogger.info(
    "[streaming]drop",
    dropped.map(({ name }) => name),
  );
  const files = await localFilesOf(dropped);
  if (!files.some(({ path }) => path)) return; // dragged within the page
  toast.close(toastKey.key);
  if (!files.some((file) => isPictureToAdd(file) || isFilmToAdd(file))) {
    toast.error("当前不支持添加该格式的文件", toastKey);
    return;
  }
  if (files.length > MOST_FILES) {
    toast.error(`一次最多添加${MOST_FILES}个文件`, toastKey);
    return;
  }
  if (!mayChangePicture()) return;
  for (const file of files)
    if (isPictureToAdd(file)) addLocalFileSource(file, SourceType.IMAGE);
    else if (isFilmToAdd(file)) addLocalFileSource(file, SourceType.MEDIA);
  startedEngine().services.logOperation({
    eventKey: "drag_file_and_create_source_end",
    time: Date.now() - droppedAt,
    taskCount: files.length,
  });
}
