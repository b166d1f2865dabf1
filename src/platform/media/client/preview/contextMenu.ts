import { SceneMenuAction, SourceMenuAction, TransformAction } from "#common/sceneEditing.ts";
import { isSource } from "#common/sourceKinds.ts";
import {
  DeinterlaceFieldOrder,
  DeinterlaceMode,
  ScaleFilterType,
} from "#platform/media/programme/pictureForms.ts";
import type { Item, Programme, Scene, Source, Uuid } from "#platform/media/programme/programme.ts";

/** One entry of a context menu, as pages read it. */
export interface MenuEntry {
  /** Of the enumeration that belongs to its menu. */
  readonly type: number;
  readonly button_text: string;
  /** 1: a check box; else one of a choice. */
  readonly button_type: 0 | 1;
  readonly checked: boolean;
  readonly child_menu?: readonly MenuEntry[];
  /** The group that the entry moves the source into. */
  readonly source_uuid?: Uuid;
  /** Whether the spacing guides are drawn now. */
  readonly is_draw?: boolean;
}

type Row = readonly [type: number, text: string];

const transforms: readonly Row[] = [
  [TransformAction.EDIT_TRANSFORM, "编辑变换"],
  [TransformAction.COPY_TRANSFORM, "复制变换"],
  [TransformAction.PASTE_TRANSFORM, "粘贴变换"],
  [TransformAction.RESET_TRANSFORM, "重置变换"],
  [TransformAction.ROTATE_90CW, "顺时针旋转90度"],
  [TransformAction.OVLIVB_ROTATE_90CCW, "逆时针旋转90度"],
  [TransformAction.ROTATE_180, "旋转180度"],
  [TransformAction.FLIP_HORIZONTAL, "水平翻转"],
  [TransformAction.FLIP_VERTICAL, "垂直翻转"],
  [TransformAction.FIT_SCREEN, "适应屏幕"],
  [TransformAction.STRETCH_SCREEN, "拉伸到全屏"],
  [TransformAction.CENTER_SCREEN, "屏幕居中"],
  [TransformAction.VERTICAL_CENTER, "垂直居中"],
  [TransformAction.HORIZONTAL_CENTER, "水平居中"],
];

const scaleFilters: readonly Row[] = [
  [ScaleFilterType.DISABLE, "禁用"],
  [ScaleFilterType.POINT, "邻近"],
  [ScaleFilterType.BICUBIC, "双三次"],
  [ScaleFilterType.BILINEAR, "双线性"],
  [ScaleFilterType.LANCZOS, "兰索斯"],
];

const deinterlaceModes: readonly Row[] = [
  [DeinterlaceMode.DISABLE, "禁用"],
  [DeinterlaceMode.DISCARD, "丢弃"],
  [DeinterlaceMode.RETRO, "复古"],
  [DeinterlaceMode.BLEND, "混合"],
  [DeinterlaceMode.BLEND_2X, "混合2x"],
  [DeinterlaceMode.LINEAR, "线性"],
  [DeinterlaceMode.LINEAR_2X, "线性2x"],
  [DeinterlaceMode.YADIF, "Yadif"],
  [DeinterlaceMode.YADIF_2X, "Yadif 2x"],
];

/** They follow the modes in the same menu, numbered on. */
const fieldOrders: readonly Row[] = [
  [deinterlaceModes.length + DeinterlaceFieldOrder.FIELD_ORDER_TOP, "上场优先"],
  [deinterlaceModes.length + DeinterlaceFieldOrder.FIELD_ORDER_BOTTOM, "下场优先"],
];

/** No entries for a source that the host may not edit. */
export function sourceMenu(programme: Programme, scene: Scene, item: Item): MenuEntry[] {
  const source = programme.sources[item.source];
  if (!source || item.uneditable) return [];
  const transform = entry(SourceMenuAction.TRANSFORM, "变换", transforms.map(plain));
  if (item.members) {
    return [
      entry(SourceMenuAction.RENAME, "重命名"),
      transform,
      entry(SourceMenuAction.DISMISS_GROUP, "解散分组"),
      entry(SourceMenuAction.SCENE_PROJECTION, "场景投屏"),
      entry(SourceMenuAction.DELETE_GROUP, "删除分组"),
    ];
  }
  return [
    entry(SourceMenuAction.RENAME, "重命名"),
    entry(SourceMenuAction.SETTINGS, "设置"),
    entry(SourceMenuAction.FILTER, "滤镜"),
    entry(SourceMenuAction.CREATE_GROUP, "分组", groupEntries(programme, scene, item)),
    transform,
    entry(
      SourceMenuAction.SCALE_FILTERING,
      "缩放过滤",
      scaleFilters.map((row) => choice(row, source.scaleFilter)),
    ),
    ...(isSource(source.type, "interlaced") ? [deinterlacing(source)] : []),
    entry(SourceMenuAction.PROJECTION, "元素投屏"),
    entry(SourceMenuAction.SCENE_PROJECTION, "场景投屏"),
    entry(SourceMenuAction.DELETE, "删除"),
  ];
}

export function sceneMenu(drawsSpacing: boolean): MenuEntry[] {
  return [
    entry(SceneMenuAction.DUPLICATE, "复制场景"),
    entry(SceneMenuAction.PROJECTION, "场景投屏"),
    entry(SceneMenuAction.RENAME, "重命名"),
    entry(SceneMenuAction.REMOVE, "删除场景"),
    {
      ...entry(SceneMenuAction.DRAW_SPACE, "显示间距辅助线"),
      button_type: 1,
      checked: drawsSpacing,
      is_draw: drawsSpacing,
    },
  ];
}

/** The groups that it could go into, then a new one. */
function groupEntries({ sources }: Programme, { items }: Scene, item: Item): MenuEntry[] {
  const groups = items.filter((group) =>
    group.members?.every((member) => member.source !== item.source),
  );
  return [
    ...groups.map(({ source }) => ({
      ...entry(SourceMenuAction.CREATE_GROUP, sources[source]?.name ?? ""),
      source_uuid: source,
    })),
    entry(SourceMenuAction.CREATE_GROUP, "新建分组"),
  ];
}

function deinterlacing({ deinterlaceMode, deinterlaceFieldOrder }: Source): MenuEntry {
  return entry(SourceMenuAction.DEINTERLACING, "反交错", [
    ...deinterlaceModes.map((row) => choice(row, deinterlaceMode)),
    ...fieldOrders.map((row) => choice(row, deinterlaceModes.length + deinterlaceFieldOrder)),
  ]);
}

function plain([type, text]: Row): MenuEntry {
  return entry(type, text);
}

function choice([type, text]: Row, chosen: number): MenuEntry {
  return { ...entry(type, text), checked: type === chosen };
}

function entry(type: number, text: string, children?: readonly MenuEntry[]): MenuEntry {
  const alone = { type, button_text: text, button_type: 0, checked: false } as const;
  return children ? { ...alone, child_menu: children } : alone;
}
