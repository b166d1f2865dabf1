import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveDetailMode } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Fields, fieldsOf, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { BridgeMessage } from "#gateway/protocol/hostedPage.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";

/** What pages of the service can do with the program by a word to the window around them. */

type Method = (argument: Fields, message: Fields, ownId: number) => void;

const open = (type: unknown, mountData: object) =>
  openWindow({ type: type as WindowType }, mountData);
const closeThis = () => shell.post(IpcChannel.CLOSE_WINDOW, {}); // the one that says it

function tellWorkbench(event: string, payload: unknown, fromId?: number): void {
  const targetId = localStore.get<number>(StoreKey.STEAMING_WIN_ID);
  const envelope = { targetId, fromId: fromId ?? targetId, event, payload };
  shell.post(IpcChannel.SEND_TO_WINDOW_BY_ID, envelope);
}

const CARD_EDITOR = "restful/index/live/decoration/informationcard";

function openAddress(argument: Fields): void {
  const url = textOf(fieldsOf(argument["data"])["url"] || argument["url"]);
  if (!url.includes(CARD_EDITOR)) {
    openExternal(url);
    return;
  }
  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
  open(WindowType.IFRAME_MODAL, {
    width: 1120,
    height: 860,
    url: `${platform}/${CARD_EDITOR}?theme=dark&view=edit`,
    innerInfo: { title: "创建官方信息卡" },
  });
}

const openMusic: Method = (argument) => open(WindowType.AUDIO_PLAYER, argument);
const publish: Method = (argument) => {
  closeThis();
  tellWorkbench(IpcChannel.EVENT_LIGHT_PUBLISH, argument);
};
const CARD_OPENS_AFTER = 1000;

/** By name in lower case. */
const methods: Readonly<Record<string, Method>> = {
  livedetail(change) {
    shell.post(IpcChannel.LIVE_DETAIL_CHANGED, { newLiveDetail: change, ...change });
    if (change["mode"] !== LiveDetailMode.EDIT) closeThis();
  },
  showdialog(argument) {
    rendererLogger.info("open interaction");
    open(WindowType.IFRAME_MODAL, "version" in argument ? fieldsOf(argument["data"]) : argument);
  },
  music: openMusic,
  operationmusic: openMusic,
  maxnormalwindow: () => shell.post(IpcChannel.MAXIMIZE_CURRENT_WINDOW, {}),
  minimizewindow: () => shell.post(IpcChannel.MINIMIZE_CURRENT_WINDOW, {}),
  close: closeThis,
  closeiframewindow: closeThis,
  openexternalurl: openAddress,
  materialcenterapply(argument) {
    tellWorkbench(IpcChannel.EVENT_MATERIAL_CENTER_DATA, argument);
    closeThis();
  },
  useelement(argument) {
    tellWorkbench(IpcChannel.EVENT_MARQUEE, argument);
    closeThis();
  },
  openchildwin(argument) {
    const card = { ...argument, innerInfo: { title: "创建信息卡" } };
    setTimeout(() => open(WindowType.IFRAME_MODAL, card), CARD_OPENS_AFTER);
  },
  downloadfile(_argument, { data }) {
    const wish = fieldsOf(data);
    const { file } = wish;
    const address = file instanceof Blob ? URL.createObjectURL(file) : file;
    shell.post(IpcChannel.DOWNLOAD_FILE, { ...wish, file: address });
  },
  showiteminfolder: (_argument, { data }) => shell.post(IpcChannel.SHOW_ITEM_IN_FOLDER, data),
  createlightpublish: publish,
  dosnapshotitem: publish,
  startisv: (_argument, { data }, ownId) => tellWorkbench(IpcChannel.START_ISV, data, ownId),
  aidecorateboard: (argument) => open(WindowType.AI_DECORATE, argument),
  openwindow: (argument) =>
    open(argument["windowType"], { ...argument, innerInfo: { title: argument["title"] } }),
};

/** Nothing happens for a name that is not known, or without an argument. */
export function runBridgeMethod(message: BridgeMessage["data"], ownId: number): void {
  const name = textOf(message.signal ?? message.method).toLowerCase();
  const argument = message.payload ?? message.data ?? message.result;
  if (!Object.hasOwn(methods, name) || argument === undefined || argument === null) return;
  rendererLogger.info("[IframeBridge]handle bridge method:", name);
  methods[name]?.(fieldsOf(argument), fieldsOf(message), ownId);
}
