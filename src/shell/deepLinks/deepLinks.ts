import { SchemaOpenType, SchemaType } from "#common/deepLinks.ts";
import { DeepLinkChannel } from "#common/ipcChannel.ts";
import type { Logger } from "#common/logger.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import { WindowType } from "#common/windowType.ts";
import type { Desktop, DesktopWindow } from "#platform/desktop/main/contract.ts";
import { SchemaEventGate } from "#shell/deepLinks/schemaEventGate.ts";
import { parseSchemeUrl, SCHEME, withoutLinkValues } from "#shell/deepLinks/schemeUrl.ts";
import { tellPage } from "#shell/messages/tellPage.ts";

const PAGE_ENDS = ["started-loading", "closed"] as const;

export interface DeepLinkSurroundings {
  desktop: Pick<Desktop, "cookies">;
  localStore: LocalStore;
  log: Logger;
  findWindow: (type: WindowType) => DesktopWindow | undefined;
}

/** Carries out the link at the end of a command line. */
export class DeepLinks {
  readonly gate = new SchemaEventGate();
  readonly #around: DeepLinkSurroundings;
  #loginId: string | undefined;
  /** Its token stays in this process. */
  #lastChoice: (() => void) | undefined;

  constructor(around: DeepLinkSurroundings) {
    this.#around = around;
  }

  /** The page of a window takes links of that kind. What comes after it has gone waits for the next one. */
  setCan(type: string, can: boolean, window: DesktopWindow | undefined): void {
    this.gate.setEventCan(type, can);
    if (!can || !window) return;
    const leave = () => {
      for (const end of PAGE_ENDS) window.off(end, leave);
      this.gate.setEventCan(type, false);
    };
    for (const end of PAGE_ENDS) window.on(end, leave);
  }

  /** The page of a window has begun a login of that id: a link may hand in its cookies. */
  expectLogin(id: string, window: DesktopWindow | undefined): void {
    if (window === this.#around.findWindow(WindowType.LOGIN)) this.#loginId = id;
  }

  /** `isFirst`: the command line that started this run. */
  handle(commandLine: readonly string[], isFirst = false): void {
    const { log, findWindow } = this.#around;
    log.info("[schemaHandleByArgs] ", withoutLinkValues(commandLine).join(" "));
    const link = commandLine.at(-1) ?? "";
    if (!link.startsWith(`${SCHEME}://`)) return;
    try {
      const { scheme, path, queryParams } = parseSchemeUrl(link);
      log.info("[schemaInfo] ", scheme, path);
      if (path === SchemaType.OPEN) {
        log.info("[schemaInfo] schema is open success");
        findWindow(WindowType.STREAMING)?.focus();
      } else if (path === SchemaType.CHOICE) this.#chooseLive(queryParams, isFirst);
      else if (path === SchemaType.CHECK_LOGIN) this.#checkLogin(queryParams);
    } catch (error) {
      log.info("[schema error] ", (error as Error).name); // its message quotes the link
    }
  }

  #chooseLive(params: Readonly<Record<string, string>>, isFirst: boolean): void {
    const { log, localStore, findWindow } = this.#around;
    if (!params["liveId"] || !params["token"]) return;
    const now = Date.now();
    this.#lastChoice = () => {
      log.info(`openAndChoiceLive ${params["liveId"]}`);
      const startTime = localStore.get(StoreKey.APP_START_TIME_LIVE) ?? -1;
      const workbench = findWindow(WindowType.STREAMING);
      tellPage(workbench, DeepLinkChannel.SCHEMA_HANDLE, {
        type: SchemaType.CHOICE,
        params,
        extend: isFirst
          ? { schemaOpenType: SchemaOpenType.OPEN_AND_AUTO, startTime }
          : { schemaOpenType: SchemaOpenType.AUTO, startTime: now },
      });
      workbench?.focus();
    };
    this.gate.run(SchemaType.CHOICE, this.#lastChoice);
  }

  /** The live that was chosen last is another account's: whoever signs in next gets it. */
  leaveForNext(): void {
    if (this.#lastChoice) this.gate.hold(SchemaType.CHOICE, this.#lastChoice);
  }

  /**
   * Any web page can open a link: its cookies are taken only for the login that the host has begun,
   * or a stranger could sign him in as somebody else.
   */
  #checkLogin({ uuid, cookies = "" }: Readonly<Record<string, string>>): void {
    const { desktop, findWindow, log } = this.#around;
    log.info(`[login]checkLoginBySchema uuid ${uuid ?? ""}`);
    if (!uuid || !cookies || !findWindow(WindowType.LOGIN)) return;
    if (uuid !== this.#loginId) {
      log.info("[login] the link belongs to no login that was begun here");
      return;
    }
    const values = JSON.parse(decodeURIComponent(cookies)) as Record<string, unknown>;
    log.info("[login] parse cookie", Object.keys(values));
    for (const [name, value] of Object.entries(values)) {
      const cookie = {
        url: settings.loginAddress,
        domain: settings.domain,
        name,
        value: encodeURI(String(value)),
        path: "/",
        // our pages are another site to the marketplace: only such cookies reach it from them
        sameSite: "none",
        secure: true,
      } as const;
      desktop.cookies
        .set(cookie)
        .catch((error: unknown) => log.info("[login] set cookie fail", name, error));
    }
  }
}
