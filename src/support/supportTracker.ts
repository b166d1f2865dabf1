import type { SupportStore } from "#support/supportStore.ts";
import { OqmNode } from "#telemetry/main/oqmNode.ts";
import { JsErrorPlugin } from "#telemetry/tracker/jsErrorPlugin.ts";
import { type OqmTracker, TrackerPluginType } from "#telemetry/tracker/oqmTracker.ts";
import { trackerEventPlugin } from "#telemetry/tracker/trackerEventPlugin.ts";

/** Tells the service what the support process sees, its own uncaught errors too. */
export function openSupportTracker(store: SupportStore): OqmTracker {
  const tracker = new OqmNode({
    env: store.isPre ? "pre" : "prod",
    uid: store.loginId,
    version: store.version,
    username: store.loginName,
    dim1: store.isMainStream,
  });
  tracker.usePlugins([
    { plugin: trackerEventPlugin, type: TrackerPluginType.EVENT },
    { plugin: JsErrorPlugin, type: TrackerPluginType.JS_ERROR },
  ]);
  return tracker;
}
