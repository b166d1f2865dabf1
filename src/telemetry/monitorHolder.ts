/** The event kind that every tracker event carries as `et`. */
export const TrackEventType = {
  EXP: "EXP",
  CLK: "CLK",
  SLD: "SLD",
  INPUT: "INPUT",
  SYS: "SYS",
  OTHER: "OTHER",
} as const;
export type TrackEventType = (typeof TrackEventType)[keyof typeof TrackEventType];

export type TrackParameters = { et: TrackEventType } & Record<string, unknown>;

/** A page's monitoring. */
export interface Monitor {
  sendEvent(name: string, params: TrackParameters): void;
  /** The plugin that watches the gateway's calls, where there is one. */
  getPluginInstance(type: "api"): { hookVgateRequest?: HookRequest } | undefined;
}

/** A function that does what the given one does, watched. */
export type HookRequest = <Params extends unknown[], Answer>(
  request: (...params: Params) => Promise<Answer>,
) => (...params: Params) => Promise<Answer>;

/** Holds the page's monitoring once it has been set up; without one nothing is sent. */
export const monitorHolder: { monitor?: Monitor } = {};

/** Why a login in the web form did not become one here. */
export function reportLoginFail(fail: {
  pageId: string;
  type: string;
  isLoginSuccess?: boolean;
  redirectUrl?: string;
}): void {
  monitorHolder.monitor?.sendEvent("zdv_login_fail", {
    et: TrackEventType.OTHER,
    redirectUrl: "",
    ...fail,
  });
}
