import { recordCustom } from "#renderer/base/usageRecords.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/** What the service learns of findings: which were told, and what the host did about them. */

type Fields = Readonly<Record<string, unknown>>;

const send = (et: TrackEventType, event: string, fields: Fields) =>
  monitorHolder.monitor?.sendEvent(event, { et, ...fields });

/** The host reads of it: in a toast, a dialog, or the status bar. */
export const reportTip = (step: "before" | "during", type: string, tipType: unknown) =>
  send(TrackEventType.EXP, "EXCEPTION_TIP", { step, type, tipType });

export const reportMended = (tipType: unknown, info: string) =>
  send(TrackEventType.EXP, "EXCEPTION_FIX", { step: "before", tipType, info, version: 1 });

export const reportOptimized = (type: unknown, actionType: unknown, finding: object) =>
  send(TrackEventType.OTHER, "SLIENT_DETECT_EXCEPTION_OPTIMIZE", {
    type,
    actionType,
    rawData: JSON.stringify(finding),
  });

export const reportSilentResult = (findings: readonly object[]) =>
  send(TrackEventType.OTHER, "slience_before_live_detect_result", {
    tipTypes: JSON.stringify(findings),
  });

export const reportEntryClick = () =>
  send(TrackEventType.CLK, "zdv_before_live_detect_open_CLK", {});

export const reportException = (type: unknown, tipType: unknown) =>
  send(TrackEventType.OTHER, "exception_detect_occurred", { type, tipType });

/** Of the page's analytics. */
export const recordDetection = (event: string, ext?: object) =>
  recordCustom("room-status", event, ext);
