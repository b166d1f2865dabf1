import type { Stores } from "#common/openStores.ts";
import { OqmNode } from "#telemetry/main/oqmNode.ts";
import { initMonitorHolder } from "#telemetry/monitorHolder.ts";
import { JsErrorPlugin } from "#telemetry/tracker/jsErrorPlugin.ts";
import { type OqmTracker, TrackerPluginType } from "#telemetry/tracker/oqmTracker.ts";
import { trackerEventPlugin } from "#telemetry/tracker/trackerEventPlugin.ts";
import { followAccount, trackerIdentity } from "#telemetry/tracker/trackerIdentity.ts";

/** The main process's tracker. Its uncaught errors are the main log's. */
export function startMainMonitor({ localStore, oqmConfigStore }: Stores): OqmTracker {
  const tracker = new OqmNode(trackerIdentity(localStore));
  tracker.usePlugins([
    { plugin: trackerEventPlugin, type: TrackerPluginType.EVENT },
    {
      plugin: JsErrorPlugin,
      type: TrackerPluginType.JS_ERROR,
      options: { disable_unhandled_rejection: true, disable_error: true },
    },
  ]);
  initMonitorHolder(tracker, oqmConfigStore);
  followAccount(tracker, localStore);
  return tracker;
}
