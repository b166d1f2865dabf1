import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveDetailMode } from "#common/live.ts";
import { settings } from "#common/settings.ts";
import { type Fields, fieldsOf, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import type { BridgeMessage } from "#gateway/protocol/hostedPage.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { passToMain, tellMain } from "#renderer/base/mainProcess.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { closeThis, openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { hostedPage } from "#windows/hostedPage.ts";
import { webClientMethod } from "#windows/webClientMethods.ts";

/** What pages of the service can do with the program by a word to the window around them. */

const workbench = workbenchOf(hostedPage);

type Method = (argument: Fields, message: Fields) => void;

const open = (type: unknown, mountData: object) =>
  openWindow({ type: type as WindowType }, mountData);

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

const publish: Method = () => {
  closeThis();
  workbench.say(IpcChannel.EVENT_LIGHT_PUBLISH, {});
};
const CARD_OPENS_AFTER = 1000;

/** These do what they do for every other page of the service. */
const common: readonly string[] = [
  "showdialog",
  "music",
  "operationmusic",
  "maxnormalwindow",
  "minimizewindow",
  "aidecorateboard",
];

/** By name in lower case. */
const methods: Readonly<Record<string, Method>> = {
  livedetail(change) {
    tellMain(IpcChannel.LIVE_DETAIL_CHANGED, { newLiveDetail: change, ...change });
    if (change["mode"] !== LiveDetailMode.EDIT) closeThis();
  },
  close: closeThis,
  closeiframewindow: closeThis,
  openexternalurl: openAddress,
  materialcenterapply(argument) {
    workbench.say(IpcChannel.EVENT_MATERIAL_CENTER_DATA, argument);
    closeThis();
  },
  useelement(argument) {
    workbench.say(IpcChannel.EVENT_MARQUEE, argument as never);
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
    tellMain(IpcChannel.DOWNLOAD_FILE, { ...wish, file: address });
  },
  showiteminfolder: (_argument, { data }) =>
    tellMain(IpcChannel.SHOW_ITEM_IN_FOLDER, { path: textOf(fieldsOf(data)["path"]) }),
  createlightpublish: publish,
  dosnapshotitem: publish,
  startisv: (_argument, { data }) => workbench.say(IpcChannel.START_ISV, fieldsOf(data)),
  openwindow: (argument) =>
    open(argument["windowType"], { ...argument, innerInfo: { title: argument["title"] } }),
};

/** Nothing happens for a name that is not known, or without an argument. */
export function runBridgeMethod(message: BridgeMessage["data"]): void {
  const name = textOf(message.signal ?? message.method).toLowerCase();
  const argument = message.payload ?? message.data ?? message.result;
  const isKnown = common.includes(name) || Object.hasOwn(methods, name);
  if (!isKnown || argument === undefined || argument === null) return;
  rendererLogger.info("[IframeBridge]handle bridge method:", name);
  if (common.includes(name)) {
    const wish = webClientMethod(name)?.(fieldsOf(argument));
    if (wish) passToMain(wish);
  } else methods[name]?.(fieldsOf(argument), fieldsOf(message));
}
