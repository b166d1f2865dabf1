/*
 * Turns findings into dialogs or toasts as the remote configuration describes them. Each finding
 * is looked up by its tip type, given its text and perhaps a button that mends it, then offered to
 * the one dialog or to the toasts on screen, where rank decides who gets a place. The processor's
 * crash risk takes a longer way, as it is remembered in stateMarkStore between checks.
 */
import {
  type DetectFinding,
  DiagnosisSolutionAction,
  DiagnosisTipType,
} from "#common/diagnosis.ts";
import { TipLevel } from "#common/exceptions.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { localStore, stateMarkStore } from "#renderer/base/stores.ts";
import { withNames } from "#renderer/diagnosis/tipWords.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { reportMended, reportOptimized, reportTip } from "#streaming/diagnostics/detectReports.ts";
import { execOptimizeAction } from "#streaming/diagnostics/optimizeActions.ts";
import { showTipToast } from "#streaming/diagnostics/showTipToast.tsx";
import { tipModal } from "#streaming/diagnostics/TipModal.tsx";
import { type ListedToast, makeRoom } from "#streaming/diagnostics/tipPlaces.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const FIX = "查看详情";
const marks = clickLog("streaming");
const modalMarks = {
  fix: marks("before-live-detect__exception-detect-modal-button"),
  close: marks("before-live-detect__huLüE", "huLüE", "忽略"),
};

/**
 * The toasts now on screen with their ranks, oldest first as they are appended; makeRoom decides
 * from these whether another fits.
 */
let listed: readonly ListedToast[] = [];
/** Several findings come in one moment. */
let count = 0;

/** Tells the host what was found without his asking, each with what mends it. */
export function showBeforeLiveTips(findings: readonly DetectFinding[]): void {
  const config = rootStore().exceptionDetect.getBeforeLiveDetectConfig();
  for (const finding of findings) {
    const type = config?.tipConfigMap[textOf(finding.tipType)]?.dialogConfig?.type ?? "toast";
    // A type without a dialogConfig is skipped altogether, so for the processor the remembered
    // mark is left untouched too.
    if (!config?.tipConfigMap[textOf(finding.tipType)]?.dialogConfig) continue;
    // This type is handled even when it is no exception, since that is how a mended processor is
    // noticed. The others need isException.
    if (isSameString(finding.tipType, DiagnosisTipType.DEVICE_CPU_CRASH_RISK)) {
      if (!noteCrashRisk(finding)) continue;
      showTip(finding);
      reportTip("before", type, finding.tipType);
    } else if (isSameString(finding.isException, true)) showTip(finding);
  }
}

/** Remembers a processor that may crash until it is found mended. Says whether the host must hear of it. */
function noteCrashRisk({ tipType, isException, args }: DetectFinding): boolean {
  // The engine's data may come as JSON text or as an object; without any, both fields are
  // undefined.
  const data = typeof args?.data === "string" ? safeJsonParse(args.data) : args?.data;
  const { cpu_name, bios_year } = (data ?? {}) as { cpu_name?: unknown; bios_year?: unknown };
  if (isSameString(isException, true) && !localStore.isOn(StoreKey.IS_QST_NET)) {
    const mark = { name: textOf(cpu_name), bios: { year: bios_year }, hasCrashRisk: true };
    stateMarkStore.set("cpu", mark);
    return true;
  }
  // The mark counts as mended only if it names the same processor. After a change of processor it
  // is deleted without a report.
  const mark = stateMarkStore.get("cpu");
  if (mark?.hasCrashRisk && isSameString(mark.name, cpu_name)) {
    const extraInfo = JSON.stringify({ prev: mark, current: data });
    reportMended(tipType, extraInfo);
    reportCostReduction({ mainType: "device", subType: "cpuCrashRisk", extraInfo });
  }
  stateMarkStore.delete("cpu");
  return false;
}

function showTip(finding: DetectFinding): void {
  const { exceptionDetect } = rootStore();
  const config = exceptionDetect.getBeforeLiveDetectConfig();
  const tip = config?.tipConfigMap[textOf(finding.tipType)];
  // Defaults apply to undefined fields only: a tip that sets nothing is a toast of rank 1 for 10
  // seconds.
  const {
    type = "toast",
    level = TipLevel.WARN,
    order = 1,
    duration = 10,
  } = tip?.dialogConfig ?? {};
  const { title = "", content, enableAction = false, actionText } = tip?.dialogConfig ?? {};
  const actionType = tip?.actionType ?? DiagnosisSolutionAction.NULL;
  // A button needs both the tip's consent and an entry for its action in the configuration.
  const isOffered = enableAction && config?.detectActionConfigMap[textOf(actionType)];
  const fix = isOffered
    ? {
        text: actionText || FIX,
        run() {
          execOptimizeAction(finding);
          reportOptimized(finding.tipType, actionType, finding);
        },
      }
    : undefined;
  // A fixed content wins over the description, which has the finding's names worked into it.
  const text = content || withNames(tip?.desc, finding.args?.names, config?.regex);
  // A dialog that is refused falls through to a toast. Two modal findings of order 1 in one batch
  // give one dialog and, if there is room, one toast.
  if (type === "modal" && order > 0) {
    const modal = { title, content: text, level, order, duration, fix, closeText: "忽略" };
    if (tipModal.show({ ...modal, marks: modalMarks })) return;
  }
  // No room means that the finding is not shown at all.
  const others = makeRoom(listed, order);
  if (!others) return;
  // The time alone would give equal keys to findings of the same millisecond, and onClose would
  // then drop both from the list.
  const key = `before-live ${Date.now()} ${++count}`;
  listed = [...others, { key, order }];
  const onClose = () => {
    listed = listed.filter((toast) => toast.key !== key);
  };
  try {
    // A duration of 0 keeps a dialog open until the host closes it, but a toast gets 60 seconds.
    const seconds = duration > 0 ? duration : 60;
    showTipToast({ key, text, level, seconds, fix, onClose });
  } catch (error) {
    rendererLogger.error("[BeforeLiveDetect] [showExceptionTip] error: ", error);
  }
}
