import { isImageFile } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import { textOf } from "#common/text.ts";
import type { Source } from "#streaming/sdk/models/source.ts";

/** Names of media that the program plays by itself. */
const INTERNAL = [
  "绿幕背景图片",
  "活动氛围素材",
  "排位赛氛围",
  "信息卡",
  "轮播条",
  "背景音乐",
  "氛围音效",
];

/** A video of the host's own that is seen now. */
export function isValidMediaSource(source: Source | undefined): boolean {
  if (!source || source.type !== SourceType.MEDIA || !source.visible) return false;
  const { settings } = source;
  const file = textOf(settings["local_file"] ?? settings["input"]);
  if (!settings["is_local_file"] || isImageFile(file)) return false;
  const name = (source.name || file).toLowerCase();
  return !INTERNAL.some((word) => name.includes(word));
}
