import { Loader } from "@mantine/core";
import { useEffect, useState } from "react";

import { isMarketplaceDomain } from "#common/config/marketplaceDomain.ts";
import type { FromPageModule } from "#gateway/protocol/pageModule.ts";
import { invokeMethod } from "#renderer/base/bridge/invokeMethod.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { Failed } from "#renderer/ui/Empty.tsx";
import { GuestView } from "#renderer/ui/GuestView.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/iframe-modal/HostedPage.module.css";

/** A page of the service in a window of ours: messages, feedback, customer service and the like. */
export function HostedPage() {
  const [page, setPage] = useState<{ url: string; title: string }>();
  const [state, setState] = useState<"loading" | "ready" | "failed">("loading");
  useEffect(() => {
    void mountArguments.then(({ pageData: { url, innerInfo } }) => {
      const { title } = Object(innerInfo) as { title?: unknown };
      setPage({
        url: typeof url === "string" ? url : "",
        title: typeof title === "string" ? title : "",
      });
    });
    addEventListener("message", followPage);
    return () => removeEventListener("message", followPage);
  }, []);

  if (!page) return null;
  const { url, title } = page;
  const isWeb = /^https?:/i.test(url) && URL.canParse(url);
  return (
    <WindowFrame title={title}>
      {isWeb && state !== "failed" ? (
        <GuestView
          id="hosted-page"
          title={title}
          className={css["page"]}
          src={url}
          onDomReady={() => setState("ready")}
          onLoadFailed={() => setState("failed")}
        />
      ) : (
        <Failed onRetry={() => setState("loading")}>页面加载失败，请检查网络后重试</Failed>
      )}
      {state === "loading" && <Loader className={css["waiting"]} />}
    </WindowFrame>
  );
}

/** The service's own pages ask for windows as its modules do. */
function followPage({ origin, data }: MessageEvent): void {
  if (!URL.canParse(origin) || !isMarketplaceDomain(new URL(origin).hostname)) return;
  const message = data as FromPageModule | null;
  if (message?.type === "invoke") invokeMethod(message.method, message.payload);
}
