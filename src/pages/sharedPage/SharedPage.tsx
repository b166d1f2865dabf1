import { Loader } from "@mantine/core";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { textOf } from "#common/text.ts";
import type { WindowType } from "#common/windowType.ts";
import { hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { CommonModalHeader } from "#renderer/ui/CommonModalHeader.tsx";
import type { MainNews } from "#windows/mainContract.ts";

/** What main wants shown in this window, which was made before anybody asked for it. */
type Request = MainNews[typeof IpcChannel.SHARED_CHILD_WINDOW_ONMOUNT];

/** Waits for a page, fetches it, and makes way once it has said that it is there. */
export function SharedPage() {
  const [request, setRequest] = useState<Request>();
  const [isLoading, setLoading] = useState(true);
  useEffect(() => hearMain(IpcChannel.SHARED_CHILD_WINDOW_ONMOUNT, setRequest), []);
  useEffect(() => {
    if (!request) return undefined;
    const { childWindowType, interactiveStartTime } = request;
    const end = hearMain(IpcChannel.EVENT_CHILD_WINDOW_MOUNTED, (payload) => {
      rendererLogger.info(IpcChannel.EVENT_CHILD_WINDOW_MOUNTED, JSON.stringify(payload));
      const event = IpcChannel.WINDOW_ONMOUNT_ARGS;
      tellMain(IpcChannel.SEND_TO_MYSEFT, { event, payload: request });
      setLoading(false);
      requestAnimationFrame(() => {
        const time = Math.round(Date.now() - interactiveStartTime);
        rendererLogger.info(`Perf_Time_PageInteractiveTime_${childWindowType}_${time}`);
      });
    });
    showPage(childWindowType).catch((error: unknown) =>
      rendererLogger.error("[SharedPage]no page", childWindowType, error),
    );
    return end;
  }, [request]);

  if (!isLoading) return null;
  const title = textOf(request?.pageData["title"]);
  return (
    <div className="window">
      {title && <CommonModalHeader title={title} />}
      <Loader m="auto" />
    </div>
  );
}

/** A page's scripts and styles put it into whatever document they run in. */
async function showPage(type: WindowType): Promise<void> {
  const answer = await fetch(`/${type}.html`);
  const page = new DOMParser().parseFromString(await answer.text(), "text/html");
  for (const style of page.querySelectorAll("link[rel=stylesheet]"))
    document.head.append(document.importNode(style, true));
  for (const { src } of page.querySelectorAll<HTMLScriptElement>("script[type=module][src]"))
    await import(/* @vite-ignore */ src);
}
