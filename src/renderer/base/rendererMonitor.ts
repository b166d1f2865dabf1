import { localStore, oqmConfigStore } from "#renderer/base/stores.ts";
import { watchedGatewayCalls } from "#renderer/base/tables/watchedGatewayCalls.ts";
import { initMonitorHolder } from "#telemetry/monitorHolder.ts";
import { gatewayCallPlugin } from "#telemetry/page/gatewayCallPlugin.ts";
import { OqtWebCore } from "#telemetry/page/oqtWebCore.ts";
import { surveyPlugin } from "#telemetry/page/surveyPlugin.ts";
import { JsErrorPlugin } from "#telemetry/tracker/jsErrorPlugin.ts";
import { OqmTracker, TrackerPluginType } from "#telemetry/tracker/oqmTracker.ts";
import { trackerEventPlugin } from "#telemetry/tracker/trackerEventPlugin.ts";
import { followAccount, trackerIdentity } from "#telemetry/tracker/trackerIdentity.ts";

/** This page's experience tracker, also for who asks the `monitorHolder`. */
export const rendererMonitor = new OqmTracker(
  OqtWebCore,
  trackerIdentity(localStore, import.meta.env.DEV),
);

const thisMachine = /^https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?(\/|$)/;

rendererMonitor.usePlugins([
  {
    plugin: gatewayCallPlugin,
    type: TrackerPluginType.API,
    options: {
      disable_send_on_success: true,
      disableHookVgate: true,
      ignore: (address: string) =>
        thisMachine.test(address) || !watchedGatewayCalls.some((call) => address.includes(call)),
    },
  },
  { plugin: trackerEventPlugin, type: TrackerPluginType.EVENT },
  {
    plugin: JsErrorPlugin, // the page's log hears of uncaught errors
    type: TrackerPluginType.JS_ERROR,
    options: { disable_unhandled_rejection: true, disable_error: true },
  },
  { plugin: surveyPlugin, type: TrackerPluginType.SURVEY },
]);
initMonitorHolder(rendererMonitor, oqmConfigStore);
followAccount(rendererMonitor, localStore);
Object.assign(globalThis, { __ZDV_OQT_INSTANCE__: rendererMonitor.oqtInstance });
