import { Anchor } from "@mantine/core";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { FRAME_ID } from "#pages/hostedPage/hostedFrame.ts";
import {
  growsLong,
  kindOf,
  needsLive,
  PageKind,
  withOwnHead,
} from "#pages/hostedPage/pageAddress.ts";
import { servePage } from "#pages/hostedPage/pageRequests.ts";
import { watchHeap } from "#renderer/base/heapWatch.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { closeThis } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Failed } from "#renderer/ui/Empty.tsx";
import { GhostPage } from "#renderer/ui/Fetched.tsx";
import { GuestView } from "#renderer/ui/GuestView.tsx";
import { createTitleBar } from "#renderer/ui/titleBar.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

import css from "#pages/hostedPage/HostedPage.module.css";

const type = WindowType.IFRAME_MODAL;

interface Page {
  /** Main tells several such windows apart by what they were opened with. */
  opened: string;
  url: string;
  title: string;
  /** It fills the window under a plain title bar. */
  isBare: boolean;
}

/** A page of the service in a window of ours: goods, cards, messages, feedback, games. */
export function HostedPage() {
  const [page, setPage] = useState<Page>();
  const [state, setState] = useState<"loading" | "ready" | "failed">("loading");
  useEffect(() => {
    void readPage().then(setPage);
  }, []);
  useEffect(() => {
    if (page?.isBare) createTitleBar(page.title);
    if (!page?.url) return undefined;
    const { url, opened } = page;
    monitorHolder.monitor?.sendEvent("zdv_iframe_modal_open_EXP", { et: TrackEventType.EXP, url });
    const ends = [
      servePage(url, tellDownloaded),
      growsLong(url) &&
        watchHeap({
          tag: "LiveCommodityList",
          key: StoreKey.IFRAME_HEAP_MEM,
          every: 10_000,
          reload: () => tellMain(IpcChannel.RELOAD_WINDOW, { type, args: { url: opened } }),
        }),
    ];
    return () => {
      for (const end of ends) if (end) end();
    };
  }, [page]);

  if (!page) return null;
  const { url, title, opened, isBare } = page;
  const isWeb = /^https?:/i.test(url) && URL.canParse(url);
  const mapData = { url: opened };
  const content = (
    <>
      {isWeb && state !== "failed" && (
        <GuestView
          id={FRAME_ID}
          title={title}
          className={css["page"]}
          src={url}
          allow="geolocation; clipboard-write; clipboard-read"
          onDomReady={() => setState("ready")}
          onLoadFailed={() => setState("failed")}
        />
      )}
      {(state === "failed" || (url !== "" && !isWeb)) && (
        <Failed onRetry={() => setState("loading")}>页面加载失败，请检查网络后重试</Failed>
      )}
      {isWeb && state === "loading" && (
        <div className={css["waiting"]}>
          <GhostPage />
        </div>
      )}
    </>
  );
  if (isBare) return <div className="window">{content}</div>;
  return (
    <WindowFrame
      title={title}
      enableMaxmize={kindOf(url) !== PageKind.UNKNOWN}
      onMinimize={() => tellMain(IpcChannel.MINIMIZE_CURRENT_WINDOW, { type, mapData })}
      onMaxmize={() => tellMain(IpcChannel.MAXIMIZE_CURRENT_WINDOW, { type, mapData })}
    >
      {content}
    </WindowFrame>
  );
}

async function readPage(): Promise<Page> {
  const { pageData } = await mountArguments;
  const { innerInfo, disableCustomHeader } = pageData;
  const opened = textOf(pageData["url"]);
  const title = textOf((Object(innerInfo) as { title?: unknown }).title);
  const page = { opened, title, isBare: disableCustomHeader === true };
  if (needsLive(opened) && !(await hasLive())) return { ...page, url: "" };
  try {
    return { ...page, url: withOwnHead(opened) };
  } catch (error) {
    rendererLogger.error("[HostedPage]", error);
    return { ...page, url: "" };
  }
}

/** Without a live that runs the host reads why, and the window goes. */
async function hasLive(): Promise<boolean> {
  const live = localStore.get(StoreKey.CURRENT_LIVE_DETAIL);
  if (live && Number(live.roomStatus) === LiveRoomStatus.LIVING) return true;
  await confirm({
    content: live ? "请先开始当前直播场次" : "请先选择一场直播",
    okText: "好的",
    showCancel: false,
  });
  closeThis();
  return false;
}

function tellDownloaded(path: string | undefined): void {
  if (path === undefined) {
    toast.error("下载失败，请稍后重试");
    return;
  }
  toast.success(
    <>
      下载成功{" "}
      <Anchor
        component="button"
        size="sm"
        onClick={() => tellMain(IpcChannel.SHOW_ITEM_IN_FOLDER, { path })}
      >
        {path}
      </Anchor>
    </>,
    { seconds: 10 },
  );
}
