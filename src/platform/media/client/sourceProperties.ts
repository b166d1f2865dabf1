import { AdjustMode } from "#common/media.ts";
import { settings } from "#common/settings.ts";
import {
  type HostSourceType,
  isHostSource,
  isSource,
  sourceKinds,
  type SourceTypeThat,
} from "#common/sourceKinds.ts";
import { ComboType, PropertyType, SourceType, VideoFormat } from "#common/sources.ts";
import {
  choice,
  deviceChoice,
  flag,
  free,
  type Property,
  text,
  whole,
} from "#platform/media/client/property.ts";
import type { Device } from "#platform/media/programme/running.ts";

/** What can be chosen on this machine now. */
export interface Choices {
  readonly cameras: readonly Device[];
  readonly microphones: readonly Device[];
  /** Asked for only where they are needed. */
  readonly windows: () => readonly Device[];
  readonly screens: () => readonly Device[];
  /** Whether what is shown can be had without the pointer. */
  readonly hidesPointer: boolean;
}

interface SlideDefaults {
  readonly slide_mode: string;
  readonly transition: string;
  readonly slide_time: number;
  readonly transition_speed: number;
  readonly loop: boolean;
}

type Describe = (choices: Choices) => readonly Property[];

const file = { picture: "图片文件", video: "视频文件" };
/** Units of 100 nanoseconds, as cameras count. */
const frameIntervals = [
  [-1, "匹配输出帧率"],
  [166_667, "60"],
  [333_333, "30"],
  [400_000, "25"],
  [500_000, "20"],
  [666_667, "15"],
] as const;
const resolutions = ["1920x1080", "1280x720", "960x540", "640x480", "1080x1920", "720x1280"];
const film = sourceKinds.MEDIA.defaults;
const font = { face: "", size: 42, flags: 0 };
const white = 0xff_ff_ff;

/** How long a picture stands, or a video's last one, and the change to the next, in milliseconds. */
const slideTiming = (defaults: SlideDefaults) => [
  choice(
    "slide_mode",
    "播放模式",
    defaults.slide_mode,
    [
      [AdjustMode.MODE_AUTO, "自动"],
      [AdjustMode.MODE_MANUAL, "手动"],
    ],
    ComboType.OBS_COMBO_TYPE_RADIO,
  ),
  choice("transition", "转场", defaults.transition, [
    ["cut", "剪切"],
    ["fade", "淡出"],
    ["swipe", "滑动"],
    ["slide", "幻灯片"],
  ]),
  whole("slide_time", "播放时间间隔(毫秒)", {
    value: defaults.slide_time,
    min: 50,
    max: 3_600_000,
  }),
  whole("transition_speed", "转场速度(毫秒)", {
    value: defaults.transition_speed,
    max: 3_600_000,
  }),
  flag("loop", "循环播放", defaults.loop),
];

const pointer = flag("cursor", "显示鼠标", true);

function windowCapture({ windows, hidesPointer }: Choices): readonly Property[] {
  const open = windows();
  return [
    choice("window", "窗口", "", named(open)),
    text("wininfo_list", "窗口信息", JSON.stringify(open)),
    ...(hidesPointer ? [pointer] : []),
  ];
}

function named(devices: readonly Device[]): [value: string, name: string][] {
  return devices.map(({ id, name }) => [id, name]);
}

function soundDevice(devices: readonly Device[]): readonly Property[] {
  return [
    choice("device_id", "设备", "default", [["default", "默认"], ...devices.map(deviceChoice)]),
  ];
}

const describe: Readonly<Record<HostSourceType | SourceTypeThat<"sound">, Describe>> = {
  [SourceType.IMAGE]: () => [free(PropertyType.PATH, "file", file.picture, "")],
  [SourceType.MEDIA]: () => [
    free(PropertyType.PATH, "input", file.video, ""),
    flag("looping", "循环播放", film.looping),
    flag("restart_on_activate", "显示时重新播放", film.restart_on_activate),
    flag("clear_on_media_end", "播放结束后隐藏", film.clear_on_media_end),
  ],
  [SourceType.SLIDERSHOW]: () => [
    free(PropertyType.EDITABLE_LIST, "files", file.picture, []),
    ...slideTiming(sourceKinds.SLIDERSHOW.defaults),
  ],
  [SourceType.VLC_VIDEO]: () => [
    free(PropertyType.EDITABLE_LIST, "playlist", file.video, []),
    ...slideTiming(sourceKinds.VLC_VIDEO.defaults),
  ],
  [SourceType.CAMERA]: ({ cameras }) => [
    choice("video_device_id", "设备", undefined, cameras.map(deviceChoice)),
    free(PropertyType.BUTTON, "activate", "激活"),
    choice(
      "resolution",
      "分辨率",
      "1920x1080",
      resolutions.map((size) => [size, size]),
      ComboType.OBS_COMBO_TYPE_EDITABLE,
    ),
    choice("frame_interval", "帧率", -1, frameIntervals),
    whole("brightness", "亮度", { value: 128, min: 1, max: 255 }),
    choice("video_format", "视频格式", VideoFormat.Any, [[VideoFormat.Any, "自动"]]),
  ],
  // there is no way to a real phone or capture card here, and the lists say so
  [SourceType.MOBILE_CAMERA]: () => [
    choice("device_uuid", "设备", "", [], ComboType.OBS_COMBO_TYPE_MOBILE_CAMERA),
    choice("ndi_conn_type", "连接方式", 0, [
      [0, "数据线"],
      [1, "局域网"],
    ]),
  ],
  [SourceType.DECKLINK]: () => [
    choice(
      "device_hash",
      "设备",
      undefined,
      settings.standInDevices ? [["stand-in-card", "Stand-in card"]] : [],
    ),
    choice("mode_id", "模式", -1, [[-1, "Auto"]]),
    flag("buffering", "使用缓冲", true),
    flag("deactivate_wns", "不显示时停用"),
  ],
  [SourceType.TEXT]: () => [
    text("text", "文本"),
    free(PropertyType.FONT, "font", "字体", font),
    free(PropertyType.COLOR, "color", "颜色", white),
    whole("opacity", "不透明度", { value: 100, max: 100 }),
    free(PropertyType.COLOR, "bk_color", "背景颜色", 0),
    whole("bk_opacity", "背景不透明度", { value: 0, max: 100 }),
    choice("align", "对齐", "left", [
      ["left", "左"],
      ["center", "中间"],
      ["right", "右"],
    ]),
  ],
  [SourceType.TIMER]: () => [
    text("text", "文本"),
    free(PropertyType.FONT, "font", "字体", font),
    free(PropertyType.COLOR, "color", "颜色", white),
    whole("opacity", "不透明度", { value: 100, max: 100 }),
  ],
  [SourceType.WINDOW_CAPTURE]: windowCapture,
  [SourceType.GAME_CAPTURE]: windowCapture,
  [SourceType.DESKTOP_CAPTURE]: ({ screens }) => {
    const all = screens();
    return [
      choice("monitor_id", "显示器", all[0]?.id, named(all)), // the one that is shown unless told otherwise
      pointer, // there is one way to take a whole screen
    ];
  },
  [SourceType.AUDIO_INPUT]: ({ microphones }) => soundDevice(microphones),
  [SourceType.AUDIO_OUTPUT]: () => soundDevice([]),
};

export function sourceProperties(type: SourceType, choices: Choices): readonly Property[] {
  return isHostSource(type) || isSource(type, "sound") ? describe[type](choices) : [];
}
