import { isMarketplaceOrigin, settings } from "#common/settings.ts";
import type { LoginAction } from "#gateway/client/login/loginAddress.ts";
import { markOverPage } from "#platform/desktop/page/overPage.ts";

export interface LoginFrameOptions {
  title?: string;
  /** Covers the lower part of the page only. */
  useSemiLayer?: boolean;
}

/** Where the login ends inside the frame: a page that posts the outcome to ours. */
export function resultPage(action: LoginAction): string {
  return `${settings.pageAddress}/${action}end.htm?origin=${encodeURIComponent(location.origin)}`;
}

/** The login form over the page. Completes with "SUCCESS" or, when it is closed, "CANCEL". */
export function showLoginFrame(
  address: string,
  { title = "您需要登录才能继续访问", useSemiLayer = false }: LoginFrameOptions,
  onFailure: () => void,
): Promise<"SUCCESS" | "CANCEL"> {
  const layer = document.createElement("div");
  markOverPage(layer);
  const ratio = Number(document.documentElement.dataset["dpr"]) || 1;
  layer.style.cssText =
    "position:fixed;inset:0;z-index:999999;transform-origin:0 0;display:flex;flex-direction:column;" +
    `transform:scale(${ratio});background:${useSemiLayer ? "rgba(0,0,0,.5)" : "#fff"};` +
    (useSemiLayer ? "padding-top:40vh" : "");
  const bar = document.createElement("div");
  bar.style.cssText =
    "flex:0 0 52px;display:flex;align-items:center;justify-content:space-between;" +
    "padding:0 20px;background:#fff;font:bold 16px sans-serif;color:#333";
  const close = document.createElement("a");
  close.href = "#";
  close.textContent = useSemiLayer ? "×" : "关闭";
  bar.append(title, close);
  const frame = document.createElement("iframe");
  frame.style.cssText = "flex:1;border:0;background:#fff";
  frame.src = useSemiLayer
    ? `${address}${address.includes("?") ? "&" : "?"}isSemiLayer=true`
    : address;
  layer.append(bar, frame);

  const before = { x: scrollX, y: scrollY };
  document.body.append(layer);
  document.addEventListener("touchmove", stopTouch, { passive: false });
  scrollTo(0, 0);

  return new Promise((resolve) => {
    const listening = new AbortController();
    const end = (outcome: "SUCCESS" | "CANCEL") => {
      listening.abort();
      document.removeEventListener("touchmove", stopTouch);
      layer.remove();
      scrollTo(before.x, before.y);
      resolve(outcome);
    };
    close.addEventListener("click", (event) => {
      event.preventDefault();
      end("CANCEL");
    });
    const receive = ({
      source,
      origin,
      data,
    }: MessageEvent<{ type?: string; content?: unknown } | null>) => {
      if (source !== frame.contentWindow || !isMarketplaceOrigin(origin)) return;
      if (data?.type !== "child") return;
      if (String(data.content).includes("SUCCESS")) end("SUCCESS");
      else onFailure();
    };
    addEventListener("message", receive, { signal: listening.signal });
  });
}

function stopTouch(event: Event): void {
  event.preventDefault();
}
