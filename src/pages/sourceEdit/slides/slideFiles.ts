import { DropPosition } from "#common/sceneEditing.ts";
import { type SourceTypeThat, isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import films from "#pages/sourceEdit/slides/films.svg";
import photos from "#pages/sourceEdit/slides/photos.svg";
import type { DropPlace } from "#renderer/ui/dropPlace.ts";

/** What a kind of slide show is made of. */
export interface SlideFileKind {
  /** Its list among the source's settings. */
  key: "files" | "playlist";
  name: string;
  accept: string;
  /** Stands where its files will. */
  drawing: string;
  tracker: string;
}

export const MOST_SLIDES = 60;

const kinds: Readonly<Record<SourceTypeThat<"slides">, SlideFileKind>> = {
  [SourceType.SLIDERSHOW]: {
    key: "files",
    name: "图片",
    accept: ".jpg, .jpeg, .png, .bmp",
    drawing: photos,
    tracker: "SliderEdit",
  },
  [SourceType.VLC_VIDEO]: {
    key: "playlist",
    name: "视频",
    accept: ".mp4",
    drawing: films,
    tracker: "VideoSliderEdit",
  },
};

export const slideFileKind = (type: SourceType | undefined) =>
  kinds[isSource(type, "slides") ? type : SourceType.SLIDERSHOW];

type Files = readonly string[];

const folderOf = (path: string) => path.replaceAll(/[\\/]+/g, "/").replace(/\/[^/]*$/, "");

/**
 * The paths of a list as the source has it. For a copy that was fitted to the source stands the host's
 * own file, as long as that is known.
 */
export function ownFiles(
  list: unknown,
  temporaryFolder: string,
  copies: Readonly<Record<string, string>>,
): string[] {
  const entries = Array.isArray(list) ? (list as { value?: string }[]) : [];
  return entries.map(({ value = "" }) => {
    const isCopy = folderOf(value) === folderOf(`${temporaryFolder}/copy`);
    return (isCopy && copies[value]) || value;
  });
}

/** With the chosen files in the place of the one at that index, or after the last. */
export function withFiles(files: Files, index: number, chosen: Files): string[] {
  return files.toSpliced(index, 1, ...chosen);
}

export function movedFile(files: Files, from: number, to: number): string[] {
  return files.toSpliced(from, 1).toSpliced(to, 0, files[from] ?? "");
}

/** Where a dragged file ends up. Rows have their index as id. */
export function indexAfterDrop(from: number, { overId, position }: DropPlace): number {
  const isBelow = position === DropPosition.BOTTOM || position === DropPosition.MORE_RANGE_BOTTOM;
  const gap = Number(overId) + (isBelow ? 1 : 0);
  return gap > from ? gap - 1 : gap;
}
