import { compareShallow, reaction, when } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { PushMessageType } from "#common/live.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { isSameString, textOf, decodeUriText } from "#common/text.ts";
import type { LiveCheckInfo } from "#gateway/protocol/calls/liveRoom.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import type { Cover } from "#platform/media/programme/programme.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { ViolationType } from "#renderer/base/tables/stream.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import wideCover from "#streaming/diagnostics/violation-bg-landscape.png";
import uprightCover from "#streaming/diagnostics/violation-bg-portrait.png";
import { programme, running } from "#streaming/sdk/programme.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { type RootStore, rootStore } from "#streaming/state/rootStore.tsx";
import { type Violation, violationStore } from "#streaming/state/violationStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/**
 * The service punishes a live: the host reads why, his viewers see a cover and perhaps hear nothing until the
 * time is over or the service takes it back. His scenes stay as they are.
 */

export interface BlackScreen {
  isEffect?: unknown;
  isSilent?: unknown;
  punishId?: unknown;
  /** Seconds. */
  punishTime?: unknown;
  pcLink?: unknown;
  violateLocation?: unknown;
  violateReason?: unknown;
}

let dialogId: number | undefined;

/** By then a page that has come back knows its live again. */
const LEAST_TIME = 5000;

/** Covers the programme as long as a punishment holds, also for a page that has come back. Returns what ends that. */
export function followViolations({ streaming }: RootStore): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const ends = [
    reaction(
      () => streaming.streamSdk,
      (streamSdk) => {
        const kept = streamSdk && programme().cover?.reason;
        if (kept && !violationStore.violationData)
          violationStore.setViolationData(kept as unknown as Violation);
      },
      { fireImmediately: true },
    ),
    reaction(
      () => [streaming.streamSdk, violationStore.violationData] as const,
      ([streamSdk, violation]) =>
        streamSdk?.bridge.CoverProgramme(violation && coverFor(violation)),
      { fireImmediately: true, equals: compareShallow },
    ),
    reaction(
      () => violationStore.violationData,
      (violation, before) => {
        clearTimeout(timer);
        if (before && !violation) closeDialog();
        if (violation?.countdownUntil === undefined) return;
        const left = Math.max(violation.countdownUntil - steadyNow(), LEAST_TIME);
        timer = setTimeout(() => violationStore.setViolationData(undefined), left);
      },
      { fireImmediately: true },
    ),
  ];
  return () => {
    clearTimeout(timer);
    for (const end of ends) end();
  };
}

const coverFor = (violation: Violation): Cover => ({
  upright: new URL(uprightCover, location.href).href,
  wide: new URL(wideCover, location.href).href,
  isSilent: violation.isSilent === true,
  reason: { ...violation },
});

/** A punishment ends with its live, but not before the last picture has left. */
export function endWithLive(): void {
  const ending = violationStore.violationData;
  if (!ending) return;
  void when(() => !running().isPushing).then(() => {
    if (violationStore.violationData === ending) violationStore.setViolationData(undefined);
  });
}

interface Notice {
  version?: unknown;
  title?: string;
  /** JSON. */
  extend?: unknown;
}

export function handleViolationMessage({ msgHeader, msgData }: PushMessage): void {
  const notice = (typeof msgData === "string" ? safeJsonParse(msgData) : msgData) as
    | Notice
    | undefined;
  if (!notice) return;
  const { extend } = notice;
  const details = (typeof extend === "string" ? safeJsonParse(extend) : extend) ?? {};
  rendererLogger.info("[BeamMsg]event", details);
  if (msgHeader.subType === PushMessageType.STUDIO_VIOLATION) void tellReasons(notice, details);
  if (msgHeader.subType !== PushMessageType.BLACK_SCREEN_SLIENT_VIOLATION) return;
  const isEffect = isSameString((details as BlackScreen).isEffect, true);
  if (isEffect && !onAir.isWanted) return;
  reportViolation(isEffect, "BM");
  applyBlackScreenViolation(details);
}

async function tellReasons(notice: Notice, details: object): Promise<void> {
  const { punishReasonList, pcLink } = details as {
    punishReasonList?: readonly { title: string; desc: string }[];
    pcLink?: string;
  };
  if (Number(notice.version ?? 1) >= 2 || !punishReasonList) return;
  const answer = await confirm({
    title: decodeUriText(notice.title),
    contentList: punishReasonList,
    height: -1,
    okText: "我知道了",
    showCancel: true,
    cancelText: "查看详情",
  });
  if (answer === DialogResult.cancel && pcLink) openExternal(pcLink);
}

/** `source`: a push message, or the answer to a question. */
function reportViolation(enable: boolean, source: "BM" | "API"): void {
  const details = { type: ViolationType.BLACK_SCREEN_SLIENT, enable, source };
  monitorHolder.monitor?.sendEvent("VIOLATION", { et: TrackEventType.OTHER, ...details });
}

export function applyBlackScreenViolation(data: BlackScreen, { showDialog = true } = {}): void {
  const { streaming } = rootStore();
  if (!isSameString(data.isEffect, true)) {
    const known = violationStore.violationData;
    if (known && isSameString(data.punishId, known.punishId))
      violationStore.setViolationData(undefined);
    return;
  }
  const seconds = Math.max(0, Number(data.punishTime) || 0);
  violationStore.setViolationData({
    type: ViolationType.BLACK_SCREEN_SLIENT,
    isEffect: true,
    isSilent: isSameString(data.isSilent, true),
    liveId: streaming.currentLiveDetail?.id,
    punishId: textOf(data.punishId),
    jumpLink: textOf(data.pcLink),
    countdownUntil: seconds > 0 ? steadyNow() + seconds * 1000 : undefined,
  });
  if (showDialog) void tellPunishment(data, seconds);
}

async function tellPunishment(data: BlackScreen, seconds: number): Promise<void> {
  dialogId = Date.now();
  const rows = { 违规位置: data.violateLocation, 违规原因: data.violateReason };
  const answer = await confirm({
    timestamp: dialogId,
    order: 999,
    title: "本场直播已被黑屏处理",
    contentList: Object.entries(rows).map(([title, desc]) => ({ title, desc: textOf(desc) })),
    countdowntime: seconds,
    countdownText: " 后恢复正常",
    autoCloseWhenCountdownEnd: true,
    okText: "查看详情",
  });
  const link = textOf(data.pcLink);
  if (answer === DialogResult.confirm && link) openExternal(link);
}

/** Whether the live is punished now, by the service's answer. */
export function takePunishment(
  { blackPunishInfo }: Pick<LiveCheckInfo, "blackPunishInfo">,
  options: { showDialog: boolean },
): boolean {
  // without a time it holds until the service takes it back
  if (!blackPunishInfo || (blackPunishInfo.punishTime ?? Infinity) <= 0) {
    violationStore.setViolationData(undefined);
    return false;
  }
  reportViolation(true, "API");
  applyBlackScreenViolation({ ...blackPunishInfo, isEffect: true }, options);
  return true;
}

function closeDialog(): void {
  if (dialogId !== undefined) rootStore().dialog.hideConfirm(DialogResult.close, dialogId);
  dialogId = undefined;
}
