import { TransformAction } from "#common/sceneEditing.ts";
import { type CostReduction, reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { setCameraGreenScreenByRtc } from "#streaming/direction/greenScreen/greenScreen.ts";
import {
  checkPureStreamDropRate,
  tryStopPureStream,
} from "#streaming/direction/pureStream/pureStream.ts";
import { logOperateTime } from "#streaming/live/operationTimes.ts";
import type { EngineServices } from "#streaming/sdk/services.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { isDelayStreamEnabled } from "#streaming/state/delayStream.ts";
import { monitorHolder } from "#telemetry/monitorHolder.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

const seconds = (time: number | undefined) => (time === undefined ? {} : { seconds: time });

/** What the engine gets of the workbench. */
export function engineServices(streamSdk: () => StreamSdk | undefined): EngineServices {
  return {
    toast: {
      info: (text, time) => toast.info(text, seconds(time)),
      error: (text, time) => toast.error(text, seconds(time)),
      close: toast.close,
    },
    record: recordAnalytics,
    setMonitorDimension: (name, value) => monitorHolder.setOqmConfig({ [name]: value }),
    reportCostReduction: (entries) => reportCostReduction(entries as readonly CostReduction[]),
    logOperation: logOperateTime,
    isDelayStreamEnabled: () => isDelayStreamEnabled(),
    tryStopPureStream,
    checkPureStreamDropRate(statistics) {
      const current = streamSdk();
      if (current) checkPureStreamDropRate(current, statistics);
    },
    setCameraGreenScreenByRtc: (offer) => void setCameraGreenScreenByRtc(offer),
    checkSourceAdaptSize(source) {
      if (!source.shouldCheckAdaptSize) return;
      source.shouldCheckAdaptSize = false;
      streamSdk()?.displayPreview?.setSourceTransformType(source, TransformAction.FIT_SCREEN);
    },
  };
}
