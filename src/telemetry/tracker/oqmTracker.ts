import { isEmpty, isPlainObject, omit } from "lodash-es";

import { settings } from "#common/settings.ts";
import type { OqtCore, PluginItem } from "#telemetry/tracker/oqtCore.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

declare const console: { warn(...data: unknown[]): void };

/** What an event tells of; sent as `et`. */
export const TrackEventType = {
  /** Something was shown. */
  EXP: "EXP",
  CLK: "CLK",
  SLD: "SLD",
  INPUT: "INPUT",
  SYS: "SYS",
  OTHER: "OTHER",
} as const;
export type TrackEventType = (typeof TrackEventType)[keyof typeof TrackEventType];

export const TrackerPluginType = {
  PV: "PV",
  EVENT: "EVENT",
  AUTOLOG: "AUTOLOG",
  JS_ERROR: "JS_ERROR",
  API: "API",
  RESOURCE_ERROR: "RESOURCE_ERROR",
  BLANK: "BLANK",
  PERF: "PERF",
  EVENT_TIMING: "EVENT_TIMING",
  LONGTASK: "LONGTASK",
  ANIM_FLUENCY: "ANIM_FLUENCY",
  SURVEY: "SURVEY",
  DAROVEV: "DAROVEV",
} as const;
export type TrackerPluginType = (typeof TrackerPluginType)[keyof typeof TrackerPluginType];

/** What the tracker asks of a plugin, by its slot. */
interface PluginOperations {
  PV: { sendPV?: () => void; sendLeave?: () => void };
  EVENT: (...values: unknown[]) => void;
  JS_ERROR: { sendError(error: unknown): void };
  API: { sendApi?: (report: Fields) => void; hookVgateRequest?: HookRequest };
  SURVEY: {
    openSurvey?: (options: SurveyOptions) => void;
    closeSurvey?: (options: SurveyOptions) => void;
    renderEmbed?: (options: SurveyOptions) => void;
  };
}
type Operations<Slot> = Slot extends keyof PluginOperations ? PluginOperations[Slot] : unknown;

/** A function that does what the given one does, watched. */
export type HookRequest = <Params extends unknown[], Answer>(
  request: (...params: Params) => Promise<Answer>,
) => (...params: Params) => Promise<Answer>;

export interface SurveyOptions {
  id: number | string;
  /** Not on the host's own wish: the service decides whether he is asked. */
  autoTrigger?: boolean;
  onSurveyMounted?: () => void;
}

interface PluginEntry {
  plugin: PluginItem;
  type: TrackerPluginType;
  options?: unknown;
}

const CLASS_MARK = Symbol("ZDV_OQM");
const MOST_FIELDS = 10;

/**
 * Through this everything is told to the service: what is used, what went wrong. Callers neither
 * wait nor hear of a failure. Each process has one.
 */
export class OqmTracker {
  readonly oqtInstance: OqtCore;
  readonly pluginMap: { [Slot in TrackerPluginType]?: Operations<Slot> | null } = {};

  constructor(Core: new (options: Fields) => OqtCore, options: Fields = {}) {
    this.oqtInstance = new Core({
      pid: settings.experienceTrackerProject,
      user_type: "0",
      ...options,
    });
  }

  /** Tells a tracker from the options of one. */
  static isTracker(value: unknown): value is OqmTracker {
    return (value as OqmTracker | undefined)?.getClassSymbol?.() === CLASS_MARK;
  }

  getClassSymbol(): symbol {
    return CLASS_MARK;
  }

  usePlugins(list: readonly PluginEntry[]): void {
    const items = list.map(({ plugin, options }) =>
      options === undefined ? plugin : ([plugin, options] as PluginItem),
    );
    const instances = this.oqtInstance.use(items);
    for (const [index, { type }] of list.entries())
      Object.assign(this.pluginMap, { [type]: instances[index] ?? null });
  }

  getPluginInstance<Slot extends TrackerPluginType>(type: Slot): Operations<Slot> | null {
    return (this.pluginMap[type] as Operations<Slot> | null | undefined) ?? null;
  }

  /**
   * `et` names the kind of event. The other fields travel by their order, at most ten, as `c1` to
   * `c10`; with `flatten` false they keep their names.
   */
  sendEvent(name: string, params?: unknown, flatten = true): void {
    const send = this.#plugin(TrackerPluginType.EVENT);
    if (!send || !name) return;
    const fields = flatten && isPlainObject(params) ? omit(params as object, "et") : {};
    if (isEmpty(fields)) {
      send(name, params);
      return;
    }
    const values = Object.values(fields).slice(0, MOST_FIELDS);
    const numbered = values.map((value, index) => [`c${index + 1}`, value] as const);
    const et = (params as Fields)["et"] ?? TrackEventType.OTHER;
    send(name, { ...Object.fromEntries(numbered), et });
  }

  sendJsError(error: unknown): void {
    this.#plugin(TrackerPluginType.JS_ERROR)?.sendError(error);
  }

  sendPV(): void {
    this.#pageViews()?.sendPV?.();
  }

  sendLeave(): void {
    this.#pageViews()?.sendLeave?.();
  }

  /** A call of the gateway. */
  sendApi = (report: Fields): void => {
    this.#plugin(TrackerPluginType.API)?.sendApi?.(report);
  };

  openSurvey(options: SurveyOptions): void {
    this.#plugin(TrackerPluginType.SURVEY)?.openSurvey?.(options);
  }

  closeSurvey(options: SurveyOptions): void {
    this.#plugin(TrackerPluginType.SURVEY)?.closeSurvey?.(options);
  }

  renderSurveyEmbed(options: SurveyOptions): void {
    this.#plugin(TrackerPluginType.SURVEY)?.renderEmbed?.(options);
  }

  setConfig(change: Fields): void {
    this.oqtInstance.setConfig(change);
  }

  getConfig(): Fields {
    return this.oqtInstance.getConfig();
  }

  #pageViews() {
    const plugin = this.#plugin(TrackerPluginType.PV);
    return plugin?.sendPV ? plugin : undefined;
  }

  #plugin<Slot extends TrackerPluginType>(type: Slot): Operations<Slot> | null {
    const plugin = this.getPluginInstance(type);
    if (!plugin) console.warn(`[oqm-tracker] plugin ${type} 未初始化`);
    return plugin;
  }
}
