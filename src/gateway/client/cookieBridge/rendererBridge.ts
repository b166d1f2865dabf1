import { settings } from "#common/settings.ts";
import {
  getInstance,
  type InstanceMode,
  type UrlFilter,
} from "#gateway/client/cookieBridge/cookieApi.ts";
import { installLoginLibrary, type LoginLibrary } from "#gateway/client/login/loginLibrary.ts";
import { type Vgate, vgate } from "#gateway/client/vgate/vgate.ts";

export interface BridgeConfig {
  urlFilters?: UrlFilter;
  domainFilterFn?: (domain: string) => boolean;
  saveHttpOnlyCookie?: boolean;
  /** The host that the marketplace takes the page's requests to come from. */
  mockHost?: string;
}

/**
 * Lends a page the marketplace's session. While a gateway call or a login check runs, the page's
 * cookie text holds the session's cookies too, those that no script may read included; at all other
 * times it holds the page's own. What the page writes stays its own.
 */
export class VgateRendererBridge {
  /** The gateway library's, for modules that see only this object. */
  config = vgate.config;
  saveHttpOnlyCookie = true;
  readonly #cookies;
  #urlFilter: UrlFilter = { urls: [] };
  #domainFilter: ((domain: string) => boolean) | undefined;
  #running = 0;
  #login: LoginLibrary | undefined;

  constructor(mode: InstanceMode) {
    this.#cookies = getInstance(mode);
    vgate.config.dangerouslySetProtocol = new URL(settings.gatewayAddress).protocol.slice(0, -1);
    const own = Object.getOwnPropertyDescriptor(Document.prototype, "cookie");
    Object.defineProperty(document, "cookie", {
      configurable: true,
      get: () => {
        const text = String(own?.get?.call(document));
        if (this.#running === 0) return text;
        return `${text}${text.endsWith(";") ? "" : "; "}${this.#sessionCookies()}`;
      },
      set: (cookie: string) => {
        own?.set?.call(document, cookie);
      },
    });
  }

  #sessionCookies(): string {
    return (this.#cookies.defaultSessionCookiesGet(this.#urlFilter) ?? [])
      .filter(({ domain }) => !domain || !this.#domainFilter || this.#domainFilter(domain))
      .map(({ name, value }) => `${name}=${value}; `)
      .join("");
  }

  setConfig({ urlFilters, domainFilterFn, saveHttpOnlyCookie, mockHost }: BridgeConfig): void {
    if (urlFilters) this.#urlFilter = urlFilters;
    if (domainFilterFn) this.#domainFilter = domainFilterFn;
    if (saveHttpOnlyCookie !== undefined) this.saveHttpOnlyCookie = saveHttpOnlyCookie;
    if (mockHost)
      this.#cookies.addRequestOriginHeader(this.#urlFilter, mockHost).catch((error: unknown) => {
        console.warn("[VgateHostBridge] addRequestOriginHeader error:", error);
      });
  }

  getOriginVgate(): Vgate {
    return vgate;
  }

  /** The login library, brought into the page at first use; its checks see the session. */
  getOriginLogin(): LoginLibrary {
    if (!this.#login) {
      const login = installLoginLibrary();
      const { isLogin, isLoginAsync } = login;
      login.isLogin = (...args) => this.runInHook(() => isLogin(...args));
      login.isLoginAsync = (...args) => this.runInHook(() => isLoginAsync(...args));
      this.#login = login;
    }
    return this.#login;
  }

  /** Runs a task with the session's cookies in sight; one that throws gives nothing. */
  runInHook<Result>(task: () => Result): Result | undefined {
    try {
      return this.#whileRunning(task);
    } catch (error) {
      console.warn("[VgateHostBridge] runInHook throw error:", error);
      return undefined;
    }
  }

  readonly request: Vgate["request"] = (...args) => {
    try {
      return this.#whileRunning(() => vgate.request(...args));
    } catch (error) {
      console.warn("[VgateHostBridge] request throw error:", error);
      throw error;
    }
  };

  /** A promise counts as running until it is settled. */
  #whileRunning<Result>(task: () => Result): Result {
    const end = () => {
      this.#running--;
    };
    this.#running++;
    let result: Result;
    try {
      result = task();
    } catch (error) {
      end();
      throw error;
    }
    if (result instanceof Promise) result.then(end, end);
    else end();
    return result;
  }
}

let instance: VgateRendererBridge | undefined;

/** The page's one bridge object; only the first call's mode counts. */
export function getVgateInstanceInRenderer(mode: InstanceMode): VgateRendererBridge {
  instance ??= new VgateRendererBridge(mode);
  return instance;
}
