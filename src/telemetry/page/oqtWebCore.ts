import { set } from "lodash-es";

import { type AnalyticsCommand, analyticsScript, positionPair } from "#telemetry/pageAnalytics.ts";
import { OfflineQueue } from "#telemetry/tracker/offlineQueue.ts";
import { type LogOptions, OqtCore } from "#telemetry/tracker/oqtCore.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

const LOG_KEY = "/oqt.1.1";
const IDLE_WITHIN = 1000;

type CommandQueue = (AnalyticsCommand | ((core: OqtCore) => void))[];

/** What other scripts of a page may have left for the tracker. */
const page = globalThis as unknown as Record<string, unknown> & {
  OQT_CONFIG?: Fields;
  amberlog_queue?: AnalyticsCommand[];
  /** Records visits, where the service lets it. */
  loopcap?: { contexts?: { appKey?: string; recordId?: string; isRecording?: boolean }[] };
};

interface NetworkInformation extends EventTarget {
  readonly downlink?: number;
  readonly effectiveType?: string;
}
const { connection } = navigator as { connection?: NetworkInformation };

/** The experience tracker of a page. It hands its payloads to the page's analytics script. */
export class OqtWebCore extends OqtCore {
  readonly offlineQueue = new OfflineQueue();

  constructor(options: Fields) {
    super({
      title: document.title,
      ...positionCodes(),
      hash: location.hash,
      dpi: devicePixelRatio,
      sr: `${screen.width}x${screen.height}`,
      platform: "web",
      language: navigator.language,
      debug: location.href.includes("oqt_debug"),
      queueGlobalName: "OQT_QUEUE",
      ...metaConfiguration(),
      ...page.OQT_CONFIG,
      ...options,
    });
    addEventListener("hashchange", () => this.setConfig("hash", location.hash));
    addEventListener("pagehide", () => this.sendAll());
    this.#followNetwork();
    this.#followTitle();
    this.#serveCommands(String(this.config["queueGlobalName"]));
  }

  override log(type: string, data?: Fields, options?: LogOptions): void {
    const { kpt_a, kpt_b } = this.config;
    const change: Record<string, unknown> = {};
    const codes = positionPair();
    if (codes && codes[0] !== kpt_a) change["kpt_a"] = codes[0];
    if (codes && codes[1] !== kpt_b) change["kpt_b"] = codes[1];
    if (this.config["origin_url"] !== location.href) change["origin_url"] = location.href;
    const recording = recordingId();
    if (recording && this.config["loopcap_id"] !== recording) change["loopcap_id"] = recording;
    if (Object.keys(change).length > 0) this.setConfig(change);
    super.log(type, data, options);
  }

  send(payload: string): void {
    if (!navigator.onLine) {
      this.offlineQueue.add(payload);
      return;
    }
    const script = analyticsScript();
    if (script) {
      script.record(LOG_KEY, "EXP", payload, "POST");
      if (this.config["debug"]) console.log("[OQT] send", LOG_KEY, "EXP", payload, "POST");
      return;
    }
    page.amberlog_queue ??= [];
    page.amberlog_queue.push({
      action: "amberlog.record",
      arguments: [LOG_KEY, "EXP", payload, "POST"],
    });
    console.warn("[OQT] 未监测到Tallyx SDK");
  }

  #followNetwork(): void {
    const follow = () => {
      if (connection)
        this.setConfig({ downlink: connection.downlink, net_type: connection.effectiveType });
      if (!navigator.onLine) return;
      for (const payload of this.offlineQueue.takeAll())
        requestIdleCallback(() => this.send(payload), { timeout: IDLE_WITHIN });
    };
    follow();
    connection?.addEventListener("change", follow);
    addEventListener("online", follow); // a line of the same speed as before changes nothing above
  }

  #followTitle(): void {
    const follow = () => {
      const title = document.querySelector("title");
      if (!title) return;
      const observer = new MutationObserver(() => this.setConfig("title", document.title));
      observer.observe(title, { childList: true, characterData: true, subtree: true });
    };
    if (document.querySelector("title")) follow();
    else addEventListener("load", follow, { once: true });
  }

  /** Scripts that know the tracker only by a global list push their commands there. */
  #serveCommands(name: string): void {
    const run = (command: CommandQueue[number]) => {
      if (typeof command === "function") {
        command(this);
        return;
      }
      const operations = this as unknown as Record<string, unknown>;
      const operation = operations[command.action];
      if (typeof operation === "function") operation.apply(this, command.arguments);
    };
    const waiting = page[name];
    const queue: CommandQueue = Array.isArray(waiting) ? (waiting as CommandQueue) : [];
    page[name] = queue;
    for (const command of queue) run(command);
    const before = Object.hasOwn(queue, "push") ? queue.push : undefined;
    queue.push = (...commands) => {
      for (const command of commands) run(command);
      return before?.apply(queue, commands) ?? queue.length;
    };
  }
}

/** Where in the service's map of pages this one stands. */
function positionCodes(): { kpt_a?: unknown; kpt_b?: unknown } {
  const codes = positionPair();
  if (codes) return { kpt_a: codes[0], kpt_b: codes[1] };
  const content = metaContent("kpt-id") ?? metaContent("data-kpt");
  if (content?.includes(".")) {
    const [kpt_a, kpt_b] = content.split(".");
    return { kpt_a, kpt_b };
  }
  return { kpt_a: content, kpt_b: document.body?.getAttribute("data-kpt") ?? undefined };
}

/** `pid=p1&plugin_jserror.disable_error=true` */
function metaConfiguration(): Fields {
  const config = {};
  try {
    for (const pair of metaContent("oqt-config")?.split("&") ?? []) {
      const [key = "", value = ""] = pair.split("=");
      if (key) set(config, key.split(".").slice(0, 2), decodeURIComponent(value));
    }
  } catch {
    return {};
  }
  return config;
}

function metaContent(name: string): string | undefined {
  return document.querySelector(`meta[name="${name}"]`)?.getAttribute("content") ?? undefined;
}

function recordingId(): string | undefined {
  const [context] = page.loopcap?.contexts ?? [];
  return context?.isRecording && context.appKey && context.recordId
    ? `${context.appKey},${context.recordId}`
    : undefined;
}
