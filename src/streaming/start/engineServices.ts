import { TransformAction } from "#common/sceneEditing.ts";
import { type CostReduction, reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { setCameraGreenScreenByRtc } from "#streaming/direction/greenScreen/greenScreen.ts";
import {
  checkPureStreamDropRate,
  tryStopPureStream,
} from "#streaming/direction/pureStream/pureStream.ts";
import { logOperateTime } from "#streaming/live/operationTimes.ts";
import { tryStopStream } from "#streaming/live/session/stopStream.ts";
import type { Matter } from "#streaming/sdk/matters.ts";
import type { EngineServices } from "#streaming/sdk/services.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { isDelayStreamEnabled } from "#streaming/state/delayStream.ts";
import { monitorHolder } from "#telemetry/monitorHolder.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

const options = (seconds: number | undefined, about: Matter | undefined) => ({
  ...(seconds !== undefined && { seconds }),
  ...(about && { about }),
});

/** What the engine gets of the workbench. */
export function engineServices(streamSdk: () => StreamSdk | undefined): EngineServices {
  return {
    toast: {
      info: (text, seconds, about) => toast.info(text, options(seconds, about)),
      error: (text, seconds, about) => toast.error(text, options(seconds, about)),
      close: toast.close,
    },
    record: recordAnalytics,
    setMonitorDimension: (name, value) => monitorHolder.setOqmConfig({ [name]: value }),
    reportCostReduction: (entries) => reportCostReduction(entries as readonly CostReduction[]),
    logOperation: logOperateTime,
    isDelayStreamEnabled: () => isDelayStreamEnabled(),
    leaveAir: tryStopStream,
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
