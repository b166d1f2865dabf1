import type { DetectResult } from "#common/diagnosis/findings.ts";
import {
  DetectMode,
  DiagnosisCategory,
  DiagnosisItem,
} from "#common/diagnosis/liveDiagnosisTypes.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { isSameString, textOf } from "#common/text/textForm.ts";
import type { StreamSdk } from "#engine/streamSdk.ts";
import { beforeLiveDetectBus, copilotBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { localStore } from "#renderer/base/stores.ts";
import { showBeforeLiveTips } from "#streaming/diagnostics/beforeLiveTips.ts";
import { recordDetection, reportSilentResult } from "#streaming/diagnostics/detectReports.ts";
import { buildDetectTipText } from "#streaming/diagnostics/detectTip.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const SILENT_CHECKS = [
  DiagnosisItem.DEVICE_CPU_CRASH_RISK,
  DiagnosisItem.MULTI_CAMERA,
  DiagnosisItem.DEVICE_SLEEP_MODE,
  DiagnosisItem.CAPTURE_RESOLUTION,
];

/** By then the engine has put the page's own start behind it. */
const isCrashReload = localStore.get(StoreKey.MAIN_CRASH_RELOAD_START_TIME) !== undefined;

/** What the engine has found; nothing when it cannot be read. */
export function readResult(found: unknown): DetectResult | undefined {
  const { extInfo } = (found ?? {}) as { extInfo?: unknown };
  return safeJsonParse(textOf(extInfo)) as DetectResult | undefined;
}

/** Examines the host's devices once for each engine that is really new. Returns what ends it. */
export function followBeforeLiveDetect(engine: StreamSdk): () => void {
  const end = beforeLiveDetectBus.on("BEFORE_LIVE_DETECT", (found) => {
    const result = readResult(found);
    if (result) take(engine, result);
  });
  if (!isCrashReload && !engine.isSdkReconnect) {
    recordDetection("BeforeLiveDetect__slienceDetect_start");
    const types = SILENT_CHECKS.map((type) => ({ type }));
    engine.StartBeforeLiveDetect({
      detectMode: DetectMode.SLIENCE,
      isBatchCallback: false,
      cameraUUid: rootStore().streaming.getTopVisibleCamera()?.uuid,
      detectTypes: [{ mainType: DiagnosisCategory.DEVICE, subTypes: types }],
    });
  }
  return end;
}

function take(engine: StreamSdk, { detectMode, mainType, isEnd, tips }: DetectResult): void {
  if (isSameString(detectMode, DetectMode.SLIENCE)) {
    const found = tips.filter(({ isException }) => isSameString(isException, true));
    reportSilentResult(found);
    recordDetection("BeforeLiveDetect__slienceDetect_finish", { count: found.length });
    if (isSameString(isEnd, true) && !engine.checkIsStreaming()) showBeforeLiveTips(tips);
  } else if (isSameString(detectMode, DetectMode.COPILOT_BY_SOURCE)) {
    const [first] = tips;
    if (!first || !isSameString(mainType, DiagnosisCategory.SOURCE)) return;
    const config = rootStore().exceptionDetect.getBeforeLiveDetectConfig();
    const desc = buildDetectTipText(config?.tipConfigMap ?? {}, first);
    copilotBus.emit("EXCEPTION_OCCUR", { desc, actionLabel: "一键优化" }, first);
  }
}
