import {
  asyncCall,
  type CallParameters,
  hasBridge,
  syncCall,
} from "#gateway/client/ability/hostBridge.ts";
import { serverData } from "#gateway/client/ability/serverData.ts";
import { type AbilityResult, StatusCode, unsupported } from "#gateway/client/ability/statusCode.ts";

/** What a phone app can do for the pages it shows, as typed functions. */

/** A call that the app refused. */
export class UNIAPIError extends Error {
  override readonly name = "UNIAPIError";
  readonly ability: string;
  readonly api: string;
  readonly params: object;
  readonly output: AbilityResult;
  readonly statusCode: number;
  readonly data: unknown;
  readonly type: string | undefined;

  constructor(
    way: "asyncCall" | "syncCall",
    [ability, api]: readonly [string, string],
    params: object,
    output: AbilityResult,
  ) {
    super(
      `Error in ${way}:${ability}-${api}: params: ${JSON.stringify(params)}, output: ${JSON.stringify(output)}`,
    );
    this.ability = ability;
    this.api = api;
    this.params = params;
    this.output = output;
    this.statusCode = output.statusCode;
    this.data = output.data;
    this.type = output.type;
  }
}

type Handler = (data: unknown) => void;
type AbilityInfo = readonly [ability: string, api: string, instance?: { ability: string }];
interface AbilityFunction {
  getAbilityInfo(): AbilityInfo;
}

function normalised(result: AbilityResult): AbilityResult {
  const { statusCode } = result;
  return {
    ...result,
    originStatusCode: statusCode,
    statusCode: statusCode < StatusCode.Finish ? StatusCode.Success : statusCode,
  };
}

const isHandler = ([, value]: [string, unknown]) => typeof value === "function";

/** Functions never travel: they hear the results that come later. */
function split(options: CallParameters) {
  const entries = Object.entries(options);
  return {
    params: Object.fromEntries(entries.filter((entry) => !isHandler(entry))),
    handlers: new Map(
      entries.filter(isHandler).map(([name, value]) => [name.toLowerCase(), value as Handler]),
    ),
  };
}

/** The first result settles the promise; later ones reach the handlers `on<type>` and `onError`. */
export function callAbility(
  ability: string,
  api: string,
  options: CallParameters = {},
  progress?: (result: AbilityResult) => void,
): Promise<AbilityResult> {
  const { params, handlers } = split(options);
  return new Promise((resolve, reject) => {
    const receive = (raw: AbilityResult = unsupported) => {
      if (raw.statusCode === StatusCode.Finish) return;
      const result = normalised(raw);
      progress?.(result);
      const done = result.statusCode === StatusCode.Success;
      if (done) resolve(result);
      else reject(new UNIAPIError("asyncCall", [ability, api], params, result));

      if (raw.statusCode === StatusCode.None) return;
      const event = result.type?.toLowerCase() ?? "";
      if (!done) handlers.get("onerror")?.(result);
      else if (event)
        handlers.get(event.startsWith("on") ? event : `on${event}`)?.(result.data ?? {});
    };
    const server = serverData();
    if (server) receive(server.call(ability, api, params));
    else asyncCall(ability, api, params, receive);
  });
}

function callAbilityNow(
  ability: string,
  api: string,
  options: CallParameters = {},
  { needThrowError = true } = {},
): AbilityResult {
  const { params } = split(options);
  const server = serverData();
  const result = normalised(
    server ? server.call(ability, api, params) : (syncCall(ability, api, params) ?? unsupported),
  );
  if (!server && needThrowError && result.statusCode !== StatusCode.Success)
    throw new UNIAPIError("syncCall", [ability, api], params, result);
  return result;
}

const available = new Map<string, boolean>();

/** Whether the page's surroundings can do it. Never throws; without any surroundings: false, unasked. */
export function isAvailable(ability: unknown, extra: object = {}): boolean {
  if (!serverData() && (!hasBridge() || isOldMarketplaceApp(navigator.userAgent))) return false;
  if (!hasInfo(ability)) return false;
  const [name, api, instance] = ability.getAbilityInfo();
  const key = [name, api, instance?.ability].filter(Boolean).join("-");
  let known = available.get(key);
  if (known === undefined) {
    try {
      const { statusCode, type } = callAbilityNow(
        "ability",
        instance ? "instanceAvailable" : "available",
        { ...(instance ?? { ability: name, api, ...extra }) },
        { needThrowError: false },
      );
      known = statusCode === StatusCode.Success && type === "YES";
    } catch {
      known = false;
    }
    available.set(key, known);
  }
  return known;
}

function hasInfo(ability: unknown): ability is AbilityFunction {
  return typeof ability === "function" && "getAbilityInfo" in ability;
}

const OLDEST_MARKETPLACE_APP = "10.26.0";

function isOldMarketplaceApp(userAgent: string): boolean {
  const [, version] = /QstApp\(JW[^/)]*\/([\d.]+)\)/.exec(userAgent) ?? [];
  return version !== undefined && compareVersions(version, OLDEST_MARKETPLACE_APP) < 0;
}

/** As many parts as the shorter text has: a version equals any longer one that begins with it. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [a.split(".").map(Number), b.split(".").map(Number)];
  for (let part = 0; part < Math.min(left.length, right.length); part++) {
    const [one = NaN, other = NaN] = [left[part], right[part]];
    if (Number.isNaN(one) && Number.isNaN(other)) continue;
    if (Number.isNaN(one)) return -1;
    if (Number.isNaN(other)) return 1;
    if (one !== other) return one - other;
  }
  return 0;
}

function withInfo<Call>(ability: string, api: string, call: Call): Call & AbilityFunction {
  return Object.assign(call as Call & object, {
    getAbilityInfo: (): AbilityInfo => [ability, api],
  });
}

const later = (ability: string, api: string) =>
  withInfo(ability, api, (options?: CallParameters) => callAbility(ability, api, options));

const resultNow = (ability: string, api: string) =>
  withInfo(
    ability,
    api,
    (options?: CallParameters) =>
      (callAbilityNow(ability, api, options).data as { result?: unknown } | undefined)?.result,
  );

export const ability = {
  device: {
    getMediaVolume: later("device", "getMediaVolume"),
    requestMediaVolume: later("device", "requestMediaVolume"),
    getIOSSilentMode: later("device", "getIOSSilentMode"),
    requestIOSSilentMode: later("device", "requestIOSSilentMode"),
    setMediaVolumeListener: later("device", "setMediaVolumeListener"),
    unsetMediaVolumeListener: later("device", "unsetMediaVolumeListener"),
    isIPhoneXSeries: resultNow("device", "isIPhoneXSeries"),
    getScreenType: resultNow("device", "getScreenType"),
    getType: resultNow("device", "getType"),
    getInfo: withInfo(
      "device",
      "getInfo",
      () => callAbilityNow("device", "getInfo").data as { platform?: string } | undefined,
    ),
  },
  user: {
    isLogin: resultNow("user", "isLogin"),
    login: later("user", "login"),
  },
};
