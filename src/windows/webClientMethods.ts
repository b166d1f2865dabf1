import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { WindowType } from "#common/windowType.ts";
import type { mainContract, MessageBy } from "#windows/mainContract.ts";

/** Node and pages have it alike. */
declare const console: { log(...data: unknown[]): void };

/**
 * The calls by which pages of the service drive the program: each becomes one message to main. The
 * caller gets no answer.
 */
// oxlint-disable-next-line typescript/no-explicit-any -- pages of the service fill it as they like; a missing member fails back to them
type Payload = any;
type Message = MessageBy<typeof mainContract>;
type Method = (payload: Payload) => Message | undefined;

const open =
  (type: WindowType): Method =>
  (mountData) => [IpcChannel.OPEN_WINDOW, { type, mountData }];
/** The workbench decides whether it may open now. */
const ask =
  (
    channel: Extract<IpcChannel, `${string}-for-open`>,
    type: WindowType | "lyric-helper" | "light-publish",
  ): Method =>
  (mountData) => [channel, { type, mountData }];
const say =
  (...message: Message): Method =>
  () =>
    message;

const linkMic = (mountData: unknown, source?: "interaction"): Message => [
  IpcChannel.EVENT_LINKMIC_CHECK_ENABLE_FOR_OPEN,
  { type: WindowType.LINKMIC_LIST, ...(source && { source }), mountData },
];

const unavailable =
  (feature: string): Method =>
  () => [
    IpcChannel.SHOW_CONFIRM,
    {
      type: "dialog-modal",
      confirmData: {
        closable: false,
        content: `${feature}在当前版本暂不可用，敬请期待`,
        showFooter: true,
        showOk: true,
        showCancel: false,
        okText: "确定",
      },
    },
  ];

/** By name in lower case. */
const methods: Readonly<Record<string, Method>> = {
  livedetail: (payload) => (payload.mode ? [IpcChannel.LIVE_DETAIL_CHANGED, payload] : undefined),
  showdialog(payload) {
    const mountData = "version" in payload ? payload.data : payload;
    console.log("open interaction", mountData);
    return [IpcChannel.OPEN_WINDOW, { type: WindowType.IFRAME_MODAL, mountData }];
  },
  openlightpublish: ask(IpcChannel.EVENT_LIGHT_PUBLISH_CHECK_ENABLE_FOR_OPEN, "light-publish"),
  greenbackgroundboard: open(WindowType.GREEM_MATERIAL),
  greenmaterial: open(WindowType.GREEM_MATERIAL),
  music: open(WindowType.AUDIO_PLAYER),
  operationmusic: open(WindowType.AUDIO_PLAYER),
  linkmic: (payload) =>
    "linkmic-type" in payload.data
      ? linkMic({ ...payload, type: payload.data["linkmic-type"] }, "interaction")
      : linkMic(payload),
  zhubodasai: (payload) => linkMic({ ...payload, type: 4 }, "interaction"),
  immersivestream: unavailable("3D沉浸直播"),
  interactivematerialboard: unavailable("小游戏"),
  materialboard: (mountData) => [IpcChannel.EVENT_OPEN_NEW_EFFECT_ENABLE, { mountData }],
  autorecord: unavailable("自动录制"),
  userrecord: say(IpcChannel.EVENT_LIVE_RECORDER_CHECK_ENABLE, {}),
  threedmaterialboard: unavailable("3D商品素材"),
  elementcard: () => [
    IpcChannel.OPEN_WINDOW,
    {
      type: WindowType.IFRAME_MODAL,
      mountData: {
        width: 600,
        height: 600,
        url: `${settings.pageAddress}/app/mqv/app-live-pc-web/list-material/index?type=MARQUEE`,
        innerInfo: { title: "轮播条" },
      },
    },
  ],
  linkmicmaterialboard: unavailable("连麦小游戏"),
  aidecorateboard: open(WindowType.AI_DECORATE),
  maxnormalwindow: say(IpcChannel.MAXIMIZE_CURRENT_WINDOW, {}),
  minimizewindow: say(IpcChannel.MINIMIZE_CURRENT_WINDOW, {}),
  close: say(IpcChannel.CLOSE_CURRENT_WINDOW, {}),
  openexternalurl: (payload) => [
    IpcChannel.OPEN_URL_EXTERNAL,
    { url: payload.data?.url || payload.url },
  ],
  lyrichelper: ask(IpcChannel.EVENT_LYRIC_HELPER_ENABLE_FOR_OPEN, "lyric-helper"),
  audioplayout: ask(IpcChannel.EVENT_AUDIO_PLAYOUT_ENABLE_FOR_OPEN, WindowType.AUDIO_PLAYOUT),
  atmosphereaudioboard: open(WindowType.ATMOSPHERE_AUDIO_MATERIAL),
  closewindow: (payload) => [IpcChannel.CLOSE_WINDOW, { type: payload.windowType }],
  openwindow: (payload) => [
    IpcChannel.OPEN_WINDOW,
    { type: payload.windowType, mountData: payload },
  ],
  showtoast: (payload) => [IpcChannel.SHOW_TOAST, payload.data],
};

export function webClientMethod(name: string): Method | undefined {
  const key = name.toLowerCase();
  return Object.hasOwn(methods, key) ? methods[key] : undefined;
}
