import mime from "mime";

import { decode, encode } from "#platform/desktop/codec.ts";
import { type Chromium, type EventOf, isOnWayland } from "#platform/desktop/main/chromium.ts";
import type { FileStock, RequestRule, Requests } from "#platform/desktop/main/contract.ts";
import type { Line } from "#platform/desktop/main/line.ts";
import { type BlockingCall, CALL_PATH } from "#platform/desktop/protocol.ts";
import { holdsKey, makeKey, withKey } from "#platform/system/startKey.ts";

/**
 * Every request that anything in Chromium makes passes here: blocking calls are answered, our own
 * pages get the key to the page server, the service's hosts get the headers they expect, and guests
 * stay where the page around them wants them. What a page may do with the host's login hangs on the
 * document that asks, as the browser names it, and not on the window: a link may have led anywhere.
 */
type Paused = EventOf<"Fetch.requestPaused">;
type Header = { name: string; value: string };

/** What the frame of a request belongs to. */
export interface FrameOwner {
  /** A page of ours: it gets the key to the page server. */
  isOurs?: boolean;
  line?: Line;
  /** May the guest in this frame go there? */
  guestMayLoad?: (address: string) => Promise<boolean>;
  /** A page of ours or of the service may read answers of other origins. */
  crossOrigin?: boolean;
}

const EXPOSED = [
  { name: "Access-Control-Allow-Credentials", value: "true" },
  { name: "Access-Control-Allow-Methods", value: "GET, POST, PUT, DELETE, PATCH, HEAD" },
  { name: "Access-Control-Expose-Headers", value: "*" },
];

/** Where the desktop's own window asks the host about his screens the browser asks him about nothing. */
const NO_DEVICES = {
  name: "Permissions-Policy",
  value: "camera=(), microphone=(), display-capture=()",
};

/** A page of elsewhere that fills a window there. */
const couldTakeDevices = (owner: FrameOwner | undefined, resourceType: string) =>
  isOnWayland() && owner?.isOurs === false && resourceType === "Document";

export class RequestHooks implements Requests {
  /** A link in a page of ours has led to nothing. */
  onNoFile: ((reason: string) => void) | undefined;
  readonly #origin: string;
  readonly #isService: (host: string) => boolean;
  readonly #ownerOf: (frameId: string) => FrameOwner | undefined;
  readonly #rules = new Map<string, RequestRule>();
  #stock: FileStock | undefined;
  /** The real origin behind requests that carry another one's name, until their answer is there. */
  readonly #askedFrom = new Map<string, string>();
  readonly #key = makeKey();

  constructor(
    origin: string,
    isService: (host: string) => boolean,
    ownerOf: (frameId: string) => FrameOwner | undefined,
  ) {
    this.#origin = origin;
    this.#isService = isService;
    this.#ownerOf = ownerOf;
  }

  /** Before the first document: those already loaded are not hooked. */
  async hook(chromium: Chromium): Promise<void> {
    chromium.browser.on("Fetch.requestPaused", (paused) => {
      this.#answer(chromium, paused).catch(() => {}); // its page has gone
    });
    await chromium.browser.send("Fetch.enable", { patterns: [{ urlPattern: "http*" }] });
  }

  setRule(name: string, rule: RequestRule | undefined): void {
    if (rule) this.#rules.set(name, rule);
    else this.#rules.delete(name);
  }

  setStock(stock: FileStock): void {
    this.#stock = stock;
  }

  isOwnRequest(headers: Record<string, string | string[] | undefined>): boolean {
    return holdsKey(headers, this.#key);
  }

  async #answer({ browser }: Chromium, paused: Paused): Promise<void> {
    const { requestId, request, frameId, resourceType, responseStatusCode } = paused;
    const owner = this.#ownerOf(frameId);
    const isToUs = request.url.startsWith(`${this.#origin}/`);
    if (responseStatusCode !== undefined || paused.responseErrorReason !== undefined) {
      if (isToUs) {
        if (responseStatusCode === undefined) await this.#bring(browser, paused);
        else await browser.send("Fetch.continueResponse", { requestId });
        return;
      }
      const asker = this.#askedFrom.get(requestId);
      this.#askedFrom.delete(requestId);
      const isLink = owner?.isOurs === true && resourceType === "Document";
      const isLost = responseStatusCode === undefined || responseStatusCode >= 400;
      const stock = isLost ? this.#stocked(request) : undefined;
      const substitute = await stock?.findSubstitute(request.url);
      if (isLink && !isLost) await offerAsFile(browser, paused);
      else if (isLink) {
        // the browser would put its own page about it in the place of ours
        await browser.send("Fetch.fulfillRequest", { requestId, responseCode: 204 });
        this.onNoFile?.(paused.responseErrorReason ?? `the service answered ${responseStatusCode}`);
      } else if (substitute) await giveFile(browser, paused, substitute);
      else if (responseStatusCode === undefined)
        await browser.send("Fetch.continueRequest", { requestId });
      else if (owner?.guestMayLoad) await showInFrame(browser, paused);
      else if (couldTakeDevices(owner, resourceType)) await withholdDevices(browser, paused);
      else if (owner?.crossOrigin) await exposeAnswer(browser, paused, asker);
      else await readdressAnswer(browser, paused, asker);
      return;
    }
    if (request.url === this.#origin + CALL_PATH) {
      // frames inside a page have other ids and no line
      if (!owner?.line)
        await browser.send("Fetch.failRequest", { requestId, errorReason: "AccessDenied" });
      else
        owner.line.hold(decode(request.postData ?? "") as BlockingCall, (answer) => {
          const body = Buffer.from(encode(answer)).toString("base64");
          browser.tell("Fetch.fulfillRequest", { requestId, responseCode: 200, body });
        });
      return;
    }
    if (isToUs) {
      const headers = owner?.isOurs && withHeaders(request.headers, withKey(this.#key));
      await browser.send("Fetch.continueRequest", {
        requestId,
        ...(headers && { headers }),
        interceptResponse: resourceType === "Script" || resourceType === "Stylesheet",
      });
      return;
    }
    if (owner?.guestMayLoad && resourceType === "Document") {
      if (await owner.guestMayLoad(request.url))
        await browser.send("Fetch.continueRequest", { requestId, interceptResponse: true });
      else await browser.send("Fetch.fulfillRequest", { requestId, responseCode: 204 });
      return;
    }
    const isDocument = resourceType === "Document";
    const isForeign = !this.#isTrusted(request.headers, isDocument);
    // answers that are scripts can be read by whoever includes them
    if (isForeign && !isDocument && this.#hasRule(request.url)) {
      await browser.send("Fetch.failRequest", { requestId, errorReason: "AccessDenied" });
      return;
    }
    const leavesPage = owner?.isOurs === true && isDocument;
    const crossOrigin = owner?.crossOrigin === true && !isDocument && !isForeign;
    if (crossOrigin && request.method === "OPTIONS") {
      const responseHeaders = exposed(paused);
      await browser.send("Fetch.fulfillRequest", { requestId, responseCode: 204, responseHeaders });
      return;
    }
    const stock = crossOrigin || leavesPage ? undefined : this.#stocked(request);
    const file = await stock?.find(request.url);
    if (file) {
      await giveFile(browser, paused, file);
      return;
    }
    const ruled = isForeign ? {} : this.#ruled(request.url, request.headers);
    // the service allows the origin that it was told; the browser compares with the real one
    const asker = originIn(request.headers);
    const renamed = asker !== undefined && ruled.headers?.some(({ name }) => name === "Origin");
    if (renamed) this.#askedFrom.set(requestId, asker);
    const isAnswerRead =
      crossOrigin || renamed || leavesPage || stock || couldTakeDevices(owner, resourceType);
    await browser.send("Fetch.continueRequest", {
      requestId,
      ...ruled,
      ...(isAnswerRead && { interceptResponse: true }),
    });
  }

  /**
   * When an address of the machine comes or goes, a VPN's or a cable's, Chromium fails all that waits for a
   * connection, also to our own page server. A page that lacks one of its scripts would stay empty for ever.
   */
  async #bring(browser: Chromium["browser"], { requestId, request }: Paused): Promise<void> {
    try {
      const answer = await fetch(request.url, { headers: withKey(this.#key) });
      await browser.send("Fetch.fulfillRequest", {
        requestId,
        responseCode: answer.status,
        responseHeaders: [...answer.headers].map(([name, value]) => ({ name, value })),
        body: Buffer.from(await answer.arrayBuffer()).toString("base64"),
      });
    } catch {
      await browser.send("Fetch.continueRequest", { requestId }); // it stays lost
    }
  }

  #stocked({ method, url }: Paused["request"]): FileStock | undefined {
    return method === "GET" && this.#stock?.keeps(url) ? this.#stock : undefined;
  }

  /** Whether a document of ours or of the service asks. The first one of a window has no asker. */
  #isTrusted(headers: Record<string, string>, isDocument: boolean): boolean {
    const asker = originIn(headers) ?? headerIn(headers, "referer");
    if (asker === undefined) return isDocument;
    if (!URL.canParse(asker)) return false; // "null": a page that hides where it is from
    const { origin, hostname } = new URL(asker);
    return origin === this.#origin || this.#isService(hostname);
  }

  #hasRule(address: string): boolean {
    return [...this.#rules.values()].some((rule) => isFor(rule, address));
  }

  #ruled(address: string, own: Record<string, string>): { url?: string; headers?: Header[] } {
    let url: string | undefined;
    let headers: Record<string, string> = {};
    for (const rule of this.#rules.values()) {
      if (!isFor(rule, address)) continue;
      if (rule.except?.some((part) => address.includes(part))) continue;
      headers = { ...headers, ...rule.headers };
      if (rule.redirectTo) {
        const moved = new URL(address);
        moved.hostname = rule.redirectTo;
        url = moved.href;
      }
    }
    return {
      ...(url !== undefined && { url }),
      ...(Object.keys(headers).length > 0 && { headers: withHeaders(own, headers) }),
    };
  }
}

function isFor({ hosts }: RequestRule, address: string): boolean {
  const { host, hostname } = new URL(address);
  return hosts.includes(hostname) || hosts.includes(host);
}

function withHeaders(own: Record<string, string>, laidOver: Record<string, string>): Header[] {
  const names = new Set(Object.keys(laidOver).map((name) => name.toLowerCase()));
  const kept = Object.entries(own).filter(([name]) => !names.has(name.toLowerCase()));
  return [...kept, ...Object.entries(laidOver)].map(([name, value]) => ({ name, value }));
}

function headerIn(headers: Record<string, string>, wanted: string): string | undefined {
  return Object.entries(headers).find(([name]) => name.toLowerCase() === wanted)?.[1];
}

const originIn = (headers: Record<string, string>) => headerIn(headers, "origin");

/** The headers with which a page's own origin may read an answer. */
function exposed({ request }: Paused, origin = originIn(request.headers)): Header[] {
  const wanted = headerIn(request.headers, "access-control-request-headers");
  return [
    { name: "Access-Control-Allow-Origin", value: origin ?? "*" },
    ...(wanted ? [{ name: "Access-Control-Allow-Headers", value: wanted }] : []),
    ...EXPOSED,
  ];
}

async function giveFile(
  browser: Chromium["browser"],
  { requestId, request }: Paused,
  content: Buffer,
): Promise<void> {
  const type = mime.getType(new URL(request.url).pathname) ?? "application/octet-stream";
  await browser.send("Fetch.fulfillRequest", {
    requestId,
    responseCode: 200,
    responseHeaders: [{ name: "Content-Type", value: type }],
    body: content.toString("base64"),
  });
}

async function exposeAnswer(
  browser: Chromium["browser"],
  paused: Paused,
  asker: string | undefined,
): Promise<void> {
  const { requestId, responseStatusCode = 200, responseHeaders = [] } = paused;
  const kept = responseHeaders.filter(({ name }) => !/^access-control-/i.test(name));
  await browser.send("Fetch.continueResponse", {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: [...kept, ...exposed(paused, asker)],
  });
}

/** What the service allowed to the origin it was told, it allows to the one behind it. */
async function readdressAnswer(
  browser: Chromium["browser"],
  { requestId, request, responseStatusCode = 200, responseHeaders = [] }: Paused,
  asker: string | undefined,
): Promise<void> {
  const told = originIn(request.headers);
  await browser.send("Fetch.continueResponse", {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: responseHeaders.map(({ name, value }) => ({
      name,
      value: /^access-control-allow-origin$/i.test(name) && value === told && asker ? asker : value,
    })),
  });
}

async function withholdDevices(
  browser: Chromium["browser"],
  { requestId, responseStatusCode = 200, responseHeaders = [] }: Paused,
): Promise<void> {
  await browser.send("Fetch.continueResponse", {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: [...responseHeaders, NO_DEVICES],
  });
}

/** A page of ours stays where it is: what a link in it leads to is a download, or nothing. */
async function offerAsFile(
  browser: Chromium["browser"],
  { requestId, responseStatusCode = 200, responseHeaders = [] }: Paused,
): Promise<void> {
  const isNamed = responseHeaders.some(({ name }) => /^content-disposition$/i.test(name));
  const asFile = isNamed ? [] : [{ name: "Content-Disposition", value: "attachment" }];
  await browser.send("Fetch.continueResponse", {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: [...responseHeaders, ...asFile],
  });
}

/** A page that forbids being shown in a frame would stay empty; the guest is no frame to its user. */
async function showInFrame(browser: Chromium["browser"], paused: Paused): Promise<void> {
  const { requestId, responseStatusCode = 200, responseHeaders = [] } = paused;
  const forbids = responseHeaders.some(
    ({ name, value }) =>
      /^x-frame-options$/i.test(name) ||
      (/^content-security-policy$/i.test(name) && value.includes("frame-ancestors")),
  );
  const moves = responseStatusCode >= 300 && responseStatusCode < 400;
  if (!forbids || moves) {
    await browser.send("Fetch.continueResponse", { requestId });
    return;
  }
  const { body, base64Encoded } = await browser.send("Fetch.getResponseBody", { requestId });
  await browser.send("Fetch.fulfillRequest", {
    requestId,
    responseCode: responseStatusCode,
    responseHeaders: responseHeaders
      .filter(({ name }) => !/^(x-frame-options|content-encoding|content-length)$/i.test(name))
      .map(({ name, value }) => ({
        name,
        value: /^content-security-policy$/i.test(name)
          ? value.replace(/frame-ancestors[^;]*;?/g, "")
          : value,
      })),
    body: base64Encoded ? body : Buffer.from(body).toString("base64"),
  });
}
