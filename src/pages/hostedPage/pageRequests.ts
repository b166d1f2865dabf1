import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { IsvEntityStatus, IsvSource } from "#common/live.ts";
import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveGameApi } from "#gateway/client/api/liveGameApi.ts";
import {
  AnsweredMethod,
  BRIDGE_EVENT,
  type BridgeMessage,
  type PlatformRequest,
  ReplyName,
} from "#gateway/protocol/hostedPage.ts";
import type { FromPageModule } from "#gateway/protocol/pageModule.ts";
import { runBridgeMethod } from "#pages/hostedPage/bridgeMethods.ts";
import { isFromPage, postToPage, replyToPage } from "#pages/hostedPage/hostedFrame.ts";
import { kindOf, PageKind } from "#pages/hostedPage/pageAddress.ts";
import { invokeMethod } from "#renderer/base/bridge/invokeMethod.ts";
import { askMain, hearMain } from "#renderer/base/mainProcess.ts";
import { closeThis, tellWindow } from "#renderer/base/otherWindows.ts";
import { queryProcessorName } from "#renderer/base/processorName.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { commodityStore, localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { hostedPage } from "#windows/hostedPage.ts";

interface Download {
  /** None when it has failed. */
  savePath?: string;
  source?: unknown;
  extra?: Readonly<Record<string, unknown>>;
}

const machineFacts = () => askMain(MachineChannel.FACTS);

/** Serves the page of that address, which stands in this window. Returns what ends it. */
export function servePage(
  address: string,
  onDownloaded: (path: string | undefined) => void,
): () => void {
  const reply = (name: string, data: unknown) => replyToPage(address, name, data);

  const hear = (event: MessageEvent<unknown>) => {
    if (!isFromPage(event) || typeof event.data !== "object" || event.data === null) return;
    const message = event.data as FromPageModule | BridgeMessage | PlatformRequest;
    if ("event" in message && message.event === BRIDGE_EVENT) {
      const { data } = message;
      runBridgeMethod(data);
      answer(textOf(data.method)).catch((error: unknown) =>
        rendererLogger.error("[IframeBridge]", data.method, error),
      );
    } else if ("key" in message && message.key === "live-platform") passOn(address, message);
    else if ("type" in message && message.type === "invoke")
      invokeMethod(message.method, message.payload);
  };

  async function answer(method: string): Promise<void> {
    if (!Object.hasOwn(AnsweredMethod, method)) return;
    const name = AnsweredMethod[method as keyof typeof AnsweredMethod];
    if (name === AnsweredMethod.GetDeviceIdForISV)
      reply(name, { deviceId: (await machineFacts()).hardwareAddress });
    else reply(name, { clientInfo: JSON.stringify(await clientInfo()) });
  }

  async function finish({ savePath, source, extra = {} }: Download): Promise<void> {
    const path = source ? savePath?.replace(/[^/]*$/, textOf(extra["appName"])) : savePath;
    onDownloaded(path);
    if (!source || path === undefined) return;
    const installed = { ...extra, path, status: IsvEntityStatus.DOWNLOADED };
    reply(ReplyName.ON_UPDATE_ISV_ENTITY_STATUS, installed);
    if (source !== IsvSource.GAME) return;
    const { hardwareAddress } = await machineFacts();
    const gameId = textOf(extra["entityId"]);
    const deviceId = hardwareAddress || textOf(extra["mac"]);
    await liveGameApi.addGameInstall({ ...installed, gameId, deviceId });
  }

  addEventListener("message", hear);
  const ends = [
    () => removeEventListener("message", hear),
    hearMain(IpcChannel.DOWNLOAD_FILE_PROGRESS, (progress) =>
      reply(ReplyName.DOWNLOAD_PROGRESS, progress),
    ),
    hearMain(IpcChannel.DOWNLOAD_FILE_DONE, (done) => {
      finish(done as Download).catch((error: unknown) =>
        rendererLogger.error("[IframeBridge]install not recorded", error),
      );
    }),
    hearMain(IpcChannel.UPDATE_ISV_ENTITY_STATUS, (message) =>
      reply(ReplyName.ON_UPDATE_ISV_ENTITY_STATUS, message.payload),
    ),
    workbenchOf(hostedPage).on({
      [IpcChannel.UPDATE_ISV_ENTITY_STATUS]: (news) =>
        reply(ReplyName.ON_UPDATE_ISV_ENTITY_STATUS, news),
      [WindowEvent.EVENT_TRANSFER_POST_MESSAGE]: (chosen) => postToPage(address, chosen),
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** The selector of goods tells the list of goods what was chosen: that stands in another window. */
function passOn(address: string, request: PlatformRequest): void {
  if (kindOf(address) !== PageKind.SELECTOR || request.type !== "request") return;
  if (request.name === "close") closeThis();
  const url = commodityStore.get("commodityListUrl");
  if (request.name === "selector-send-status" && url)
    tellWindow(hostedPage, WindowEvent.EVENT_TRANSFER_POST_MESSAGE, request, {
      openedWith: { url },
    });
}

const GIBIBYTE = 1024 * 1024; // in kilobytes

/** What the maker's support wants to know beside a host's words. */
async function clientInfo() {
  const [{ system }, cpuVersion, memory] = await Promise.all([
    machineFacts(),
    queryProcessorName(),
    askMain(MachineChannel.MEMORY),
  ]);
  return {
    clientVersion: localStore.get(StoreKey.APP_VERSION),
    systemVersion: system,
    screenDisplay: `${screen.width}*${screen.height}`,
    cpuVersion,
    totalMemorySize: String(Math.round(memory.total / GIBIBYTE)),
    browserName: "Chromium",
    sdkVersion: localStore.get(StoreKey.LIVE_SDK_VERSION),
  };
}
