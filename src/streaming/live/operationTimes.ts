import { SchemaOpenType, SchemaType } from "#common/deepLinks.ts";
import { StoreKey } from "#common/storeKey.ts";
import { localStore } from "#renderer/base/stores.ts";
import type { OperationLog } from "#streaming/sdk/models/source.ts";
import type { SchemaStore } from "#streaming/state/schemaStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/** Tells the service how long a host waits: for his live, for the push, for what he does in a scene. */

interface OperationTime extends OperationLog {
  liveId?: string;
  /** Of the link with which it began. */
  uuid?: string;
  /** What went wrong. */
  error?: string;
  /** When it was; now, if absent. */
  timeStamp?: number;
}

export function logOperateTime(operation: OperationTime): void {
  const { eventKey, time, error, taskCount, uuid = "", liveId = "", timeStamp } = operation;
  const parameters = {
    et: TrackEventType.CLK,
    c1: Math.round(time),
    c2: error || "success",
    c3: networkQuality(),
    c4: taskCount || 1,
    c5: "zdv",
    c6: uuid,
    c7: liveId,
    c8: timeStamp ?? Date.now(),
    c10: localStore.get(StoreKey.APP_VERSION), // there is no c9
  };
  monitorHolder.monitor?.sendEvent(`operationTimeLog/zdvStartLive/${eventKey}`, parameters, false);
}

/** As the browser judges the machine's line. */
function networkQuality(): string {
  const { connection } = navigator as { connection?: { effectiveType?: string } };
  return navigator.onLine ? (connection?.effectiveType ?? "") : "offline";
}

const LONGEST_START = 30_000;

/** From the press that goes on with a live until its stream runs; who was asked much is left out. */
export function logPushStart(pressedAt: number): void {
  const time = Date.now() - pressedAt;
  if (pressedAt >= 0 && time <= LONGEST_START)
    logOperateTime({ eventKey: "start_push_live", time });
}

const LONGEST_CHOICE = 60_000;
let choiceBegan = -1;
let chosen = "";

/** The host opens the list of his lives. */
export function beginChoice(): void {
  choiceBegan = Date.now();
}

/** A live has become the window's: how long did that take the host, or the link that named it? */
export function logChosenLive(liveId: string, schemaStore: SchemaStore): void {
  if (liveId === chosen) return; // only its details have changed
  chosen = liveId;
  const now = Date.now();
  const start = localStore.get(StoreKey.APP_START_TIME_LIVE) ?? 0;
  const { schemaOpenType: opened, logInfoMap } = schemaStore;
  const { logPreTime, logUuid: uuid, startTime } = logInfoMap.get(SchemaType.CHOICE) ?? {};
  const linkAt = Number(logPreTime);
  if (opened !== SchemaOpenType.NORMAL && uuid && linkAt) {
    const begun = Number(startTime ?? start);
    const eventKey = opened === SchemaOpenType.AUTO ? "new_start_focus" : "new_start";
    logOperateTime({ eventKey, time: begun - linkAt, uuid, timeStamp: begun });
    logOperateTime({ eventKey: "autochoicelive", time: begun && now - begun, uuid });
    localStore.delete(StoreKey.APP_START_TIME_LIVE);
  } else {
    if (start) logOperateTime({ eventKey: "start", time: 0, liveId, timeStamp: start });
    logOperateTime({ eventKey: "choiceLive", time: start && now - start, liveId });
  }
  schemaStore.schemaOpenType = SchemaOpenType.NORMAL;
  if (choiceBegan >= 0 && now - choiceBegan <= LONGEST_CHOICE)
    logOperateTime({ eventKey: "open_and_choice", time: now - choiceBegan });
  choiceBegan = -1;
}
