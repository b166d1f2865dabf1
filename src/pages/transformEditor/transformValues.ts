import type { TransformInfo } from "#platform/media/client/preview/transformInfo.ts";

/** A value of the transform: a name, and the part of it where it has several. */
export type Place = readonly [name: keyof TransformInfo, part?: string];

interface Field {
  readonly value: unknown;
  readonly enable_setting: unknown;
}

export function valueAt(info: TransformInfo, [name, part]: Place): Field {
  const group = info[name] as unknown;
  return part === undefined ? (group as Field) : (group as Record<string, Field>)[part]!;
}

export function withValue(info: TransformInfo, place: Place, value: number): TransformInfo {
  const [name, part] = place;
  const field = { ...valueAt(info, place), value };
  return { ...info, [name]: part === undefined ? field : { ...info[name], [part]: field } };
}

/** In the order in which the engine carries them out. */
const ORDER = {
  位置: ["x", "y"],
  旋转: undefined,
  大小: ["width", "height"],
  边框大小: ["width", "height"],
  裁剪: ["左", "右", "上", "下"],
  对齐点: undefined,
  边框类型: undefined,
  边框内对齐方式: undefined,
} as const;

/** Names and plain values: what the engine takes. */
export function flatTransform(info: TransformInfo): Readonly<Record<string, unknown>> {
  return Object.fromEntries(
    (Object.keys(ORDER) as (keyof typeof ORDER)[]).map((name) => {
      const parts = ORDER[name];
      return [
        name,
        parts
          ? Object.fromEntries(parts.map((part) => [part, valueAt(info, [name, part]).value]))
          : valueAt(info, [name]).value,
      ];
    }),
  );
}
