import { columnAndRow, framed, movedBy, pointIn } from "#platform/media/client/preview/reshape.ts";
import { type Change, frameOf, type Stage } from "#platform/media/client/preview/stage.ts";
import { placementOf, turned } from "#platform/media/programme/placement.ts";
import {
  type Alignment,
  Bounds,
  type Item,
  type Transform,
} from "#platform/media/programme/programme.ts";

/**
 * An item's transform as the transform editor shows it and as scene templates keep it. Lengths are
 * pixels of the base picture, those of the crop pixels of the source's own.
 */
export interface TransformInfo {
  readonly 位置: { readonly x: Field; readonly y: Field };
  readonly 旋转: Field;
  readonly 大小: { readonly width: Field; readonly height: Field };
  readonly 对齐点: Choice;
  readonly 边框类型: Choice;
  readonly 边框内对齐方式: Choice;
  readonly 边框大小: { readonly width: Field; readonly height: Field };
  readonly 裁剪: { readonly 左: Field; readonly 右: Field; readonly 上: Field; readonly 下: Field };
}

interface Field {
  readonly value: number;
  readonly enable_setting: boolean;
}
/** `value` is the index of the chosen text. */
interface Choice extends Field {
  readonly combo_list: readonly string[];
}

const alignments = ["左上", "上", "右上", "左", "居中", "右", "左下", "下", "右下"];
const boundsTypes = [
  "无边框",
  "拉伸到边框",
  "缩放到边框内侧",
  "缩放到边框外侧",
  "缩放到边框宽度",
  "缩放到边框高度",
  "仅限最大尺寸",
];

export function describeTransform(item: Item, stage: Pick<Stage, "sizeOf">): TransformInfo {
  const { transform, members } = item;
  const free = !item.locked;
  const single = free && !members;
  const bounded = single && transform.bounds !== Bounds.NONE;
  const box = members ? frameOf(item, stage)?.box : undefined;
  const to = placementOf(transform, stage.sizeOf(item.source))?.to;
  const size = box ?? to ?? { width: 0, height: 0 };
  const { x, y } = box ?? transform;
  const { crop } = transform;
  return {
    位置: { x: field(x, free), y: field(y, free) },
    旋转: field(members ? 0 : transform.rotation, single),
    大小: {
      width: field(size.width, free && !bounded),
      height: field(size.height, single && !bounded),
    },
    对齐点: choice(transform.alignment, alignments, single),
    边框类型: choice(transform.bounds, boundsTypes, single),
    边框内对齐方式: choice(transform.boundsAlignment, alignments, bounded),
    边框大小: {
      width: field(transform.boundsWidth, bounded),
      height: field(transform.boundsHeight, bounded),
    },
    裁剪: {
      左: field(crop.left, single),
      右: field(crop.right, single),
      上: field(crop.top, single),
      下: field(crop.bottom, single),
    },
  };
}

function field(value: number, enable_setting: boolean): Field {
  return { value, enable_setting };
}

function choice(value: number, combo_list: readonly string[], enable_setting: boolean): Choice {
  return { value, enable_setting, combo_list };
}

/** Values as the transform editor and templates send them: the same names, each with a plain value. */
type FlatTransform = Readonly<Record<string, unknown>>;

/**
 * What those values change. They always come all together, so a value that is the current one asks
 * for nothing: a new alignment point with the old position keeps the picture in its place.
 */
export function readTransform(
  item: Item,
  flat: FlatTransform,
  stage: Pick<Stage, "sizeOf">,
): Change[] {
  const now: Record<string, unknown> = { ...describeTransform(item, stage) };
  const given = (name: string, part?: string): number | undefined => {
    const value = Number(memberOf(flat[name], part) ?? NaN);
    const current = memberOf(memberOf(now[name], part), "value");
    return Number.isNaN(value) || value === current ? undefined : value;
  };
  return item.members ? readGroup(item, given, stage) : readSingle(item, given, stage);
}

type Given = (name: string, part?: string) => number | undefined;

function memberOf(value: unknown, name?: string): unknown {
  if (name === undefined) return value;
  return typeof value === "object" && value !== null ? Reflect.get(value, name) : undefined;
}

function readGroup(item: Item, given: Given, stage: Pick<Stage, "sizeOf">): Change[] {
  const box = frameOf(item, stage)?.box;
  if (!box) return [];
  const { x = box.x, y = box.y } = defined({ x: given("位置", "x"), y: given("位置", "y") });
  const width = given("大小", "width");
  return width === undefined || width <= 0
    ? movedBy(item, { x: x - box.x, y: y - box.y })
    : framed(item, { x, y, width, height: (box.height * width) / box.width }, stage);
}

function readSingle(item: Item, given: Given, stage: Pick<Stage, "sizeOf">): Change[] {
  const { source, transform: old } = item;
  const picture = stage.sizeOf(source);
  const crop = defined({
    left: given("裁剪", "左"),
    right: given("裁剪", "右"),
    top: given("裁剪", "上"),
    bottom: given("裁剪", "下"),
  });
  const next: Transform = {
    ...old,
    ...defined({
      rotation: given("旋转"),
      scaleX: given("scale", "x"),
      scaleY: given("scale", "y"),
      bounds: choiceOf(given("边框类型"), boundsTypes) as Bounds | undefined,
      boundsAlignment: choiceOf(given("边框内对齐方式"), alignments) as Alignment | undefined,
    }),
    ...newBounds(item, given, stage),
    crop: { ...old.crop, ...crop },
  };
  const sized = { ...next, ...newScale(next, given, picture) };
  const alignment = choiceOf(given("对齐点"), alignments) as Alignment | undefined;
  const frame = placementOf(sized, picture)?.frame;
  const kept =
    alignment !== undefined && frame
      ? turned(pointIn(frame, columnAndRow(alignment)), sized.rotation, sized)
      : {};
  const place = defined({ x: given("位置", "x"), y: given("位置", "y") });
  return [{ source, transform: { ...sized, ...defined({ alignment }), ...kept, ...place } }];
}

/** Bounds that are switched on without a size begin where the picture is. */
function newBounds(item: Item, given: Given, stage: Pick<Stage, "sizeOf">): Partial<Transform> {
  const box = frameOf(item, stage)?.box;
  const isNew =
    item.transform.bounds === Bounds.NONE && choiceOf(given("边框类型"), boundsTypes) !== undefined;
  return defined({
    boundsWidth: given("边框大小", "width") ?? (isNew ? box?.width : undefined),
    boundsHeight: given("边框大小", "height") ?? (isNew ? box?.height : undefined),
  });
}

/** A size below 0 mirrors the picture, and 0 is none. */
function newScale(
  next: Transform,
  given: Given,
  picture: ReturnType<Stage["sizeOf"]>,
): Partial<Transform> {
  const from = placementOf(next, picture)?.from;
  const [width, height] = [given("大小", "width"), given("大小", "height")];
  if (!from || next.bounds !== Bounds.NONE) return {};
  return defined({
    scaleX: width ? (width * (Math.sign(next.scaleX) || 1)) / from.width : undefined,
    scaleY: height ? (height * (Math.sign(next.scaleY) || 1)) / from.height : undefined,
  });
}

function choiceOf(value: number | undefined, choices: readonly string[]): number | undefined {
  return value !== undefined && choices[value] !== undefined ? value : undefined;
}

function defined<T extends object>(values: T): { [K in keyof T]?: Exclude<T[K], undefined> } {
  const entries = Object.entries(values).filter(([, value]) => value !== undefined);
  return Object.fromEntries(entries) as { [K in keyof T]?: Exclude<T[K], undefined> };
}
