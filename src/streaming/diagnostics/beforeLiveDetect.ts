/*
 * Runs the engine's checks of devices and sources before a live and passes on what they find.
 * Results of both kinds come back over one bus event and are told apart by their detect mode: the
 * silent device check leads to reports and tips, the source check to one offer by the assistant.
 * The sources awaiting an answer are shared at module level between the request and its result.
 */
import { debounce } from "lodash-es";
import { compareShallow, reaction } from "mobx";

import {
  type DetectFinding,
  type DetectResult,
  DetectMode,
  DiagnosisCategory,
  DiagnosisItem,
} from "#common/diagnosis.ts";
import { isSource } from "#common/sourceKinds.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { beforeLiveDetectBus, copilotBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { withNames } from "#renderer/diagnosis/tipWords.ts";
import { showBeforeLiveTips } from "#streaming/diagnostics/beforeLiveTips.ts";
import { recordDetection, reportSilentResult } from "#streaming/diagnostics/detectReports.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { onAir } from "#streaming/state/onAir.ts";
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
  // An event that is null or undefined is read as one without extInfo. The cast checks nothing, so
  // the shape of the result is taken on trust in the engine.
  const { extInfo } = (found ?? {}) as { extInfo?: unknown };
  return safeJsonParse(textOf(extInfo)) as DetectResult | undefined;
}

/** Examines the host's devices once for each engine that is really new. Returns what ends it. */
export function followBeforeLiveDetect(streamSdk: StreamSdk): () => void {
  // Listening starts before the check is asked for, so that no early result is missed.
  const end = beforeLiveDetectBus.on("BEFORE_LIVE_DETECT", (found) => {
    const result = readResult(found);
    if (result) take(result);
  });
  // After a crash reload or a reconnect only the device check is left out; new sources are still
  // watched.
  if (!isCrashReload && !streamSdk.isSdkReconnect) {
    recordDetection("BeforeLiveDetect__slienceDetect_start");
    const types = SILENT_CHECKS.map((type) => ({ type }));
    streamSdk.StartBeforeLiveDetect({
      detectMode: DetectMode.SLIENCE,
      isBatchCallback: false,
      cameraUUid: rootStore().streaming.getTopVisibleCamera()?.uuid,
      detectTypes: [{ mainType: DiagnosisCategory.DEVICE, subTypes: types }],
    });
  }
  const endExamining = examineNewSources(streamSdk);
  return () => {
    end();
    endExamining();
  };
}

/** Milliseconds in which a host who adds several is left alone. */
const SETTLES_IN = 2000;

/** Sources that are examined because they are new; the others have been told of before. */
let examined: ReadonlySet<string> | undefined;

/** Before a live each new film or picture is looked at: the assistant offers to mend one that costs too much. */
function examineNewSources(streamSdk: StreamSdk): () => void {
  // Lists the uuids of file and film sources over all scenes; other kinds never count as new.
  const all = () =>
    streamSdk.scenes
      .flatMap((scene) => scene.getSourceListFlat())
      .flatMap(({ type, uuid }) =>
        isSource(type, "file") || isSource(type, "film") ? [uuid] : [],
      );
  // Gathers what is added until the host pauses, since each addition puts the examination off
  // again.
  let added: readonly string[] = [];
  // The batch is closed before the conditions are tested. Sources added while the switch is off or
  // a live is wanted are therefore dropped, not kept for a later round.
  const examine = debounce(() => {
    examined = new Set(added);
    added = [];
    if (!featureSwitchStore.isOn("enableLiveCopilotAutoDetect") || onAir.isWanted) return;
    streamSdk.StartBeforeLiveDetect({
      detectMode: DetectMode.COPILOT_BY_SOURCE,
      detectTypes: [{ mainType: DiagnosisCategory.SOURCE }],
    });
  }, SETTLES_IN);
  // Sources present at the start are only the point of comparison. Going from [a] to [a, b] gives
  // fresh [b]; a removal or a new order gives nothing fresh and asks for no examination.
  const end = reaction(
    all,
    (now, before) => {
      const fresh = now.filter((uuid) => !before.includes(uuid));
      added = [...added, ...fresh];
      if (fresh.length > 0) examine();
    },
    { equals: compareShallow },
  );
  // Cancelling matters as well: a pending debounce would still call the engine after the end.
  return () => {
    end();
    examine.cancel();
  };
}

/**
 * Values are compared with isSameString, as the engine may send a flag or mode as text.
 */
function take({ detectMode, mainType, isEnd, tips }: DetectResult): void {
  if (isSameString(detectMode, DetectMode.SLIENCE)) {
    const found = tips.filter(({ isException }) => isSameString(isException, true));
    reportSilentResult(found);
    recordDetection("BeforeLiveDetect__slienceDetect_finish", { count: found.length });
    // Reports go out for each silent result, but tips wait for the last one. All tips are passed
    // on, not just the exceptions, because a processor found in order has to clear its remembered
    // risk.
    if (isSameString(isEnd, true) && !onAir.isWanted) showBeforeLiveTips(tips);
  } else if (isSameString(detectMode, DetectMode.COPILOT_BY_SOURCE)) {
    if (!isSameString(mainType, DiagnosisCategory.SOURCE)) return;
    // Must come before the reset in the next line, as isNews reads examined. Only the first
    // finding that is news is offered, even if several are.
    const first = tips.find(isNews);
    examined = undefined;
    if (!first) return;
    const config = rootStore().exceptionDetect.getBeforeLiveDetectConfig();
    const tip = config?.tipConfigMap[textOf(first.tipType)];
    const desc = withNames(tip?.desc, first.args?.names, config?.regex);
    copilotBus.emit("EXCEPTION_OCCUR", { desc, actionLabel: "一键优化" }, first);
  }
}

/**
 * With no batch waiting, every finding is news. Otherwise one of its actions must name a source of
 * the batch: with {b} examined, a finding that acts only on a is passed over.
 */
const isNews = ({ args }: DetectFinding) =>
  !examined || (args?.actions ?? []).some(({ uuid = "" }) => examined?.has(uuid));
