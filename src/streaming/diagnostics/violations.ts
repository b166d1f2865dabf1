import { reaction } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { PushMessageType } from "#common/live.ts";
import { OrderMove, TransformAction } from "#common/sceneEditing.ts";
import { DeviceKind, PUNISHMENT_SOURCE_NAME, SourceType } from "#common/sources.ts";
import { isSameString, textOf, decodeUriText } from "#common/text.ts";
import type { PushMessage } from "#gateway/protocol/pushMessage.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { ViolationType } from "#renderer/base/tables/stream.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { removeSourceFromScene } from "#streaming/direction/layers/removeSource.ts";
import { addOwnSource } from "#streaming/direction/newSources/addSources.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { type Violation, violationStore } from "#streaming/state/violationStore.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/**
 * The service punishes a live: the host reads why, his viewers see black and perhaps hear nothing until
 * the time is over or the service takes it back.
 */

const SOUNDS: readonly DeviceKind[] = [
  DeviceKind.INPUT,
  DeviceKind.AUDIO,
  DeviceKind.OUTPUT,
  DeviceKind.VIDEO,
];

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

/** By its name: a page that has come back after a crash finds it too. */
function findMask(): Source | undefined {
  const scenes = rootStore().streaming.streamSdk?.scenes ?? [];
  return scenes
    .flatMap((scene) => scene.getSourceListFlat())
    .find(({ name }) => name === PUNISHMENT_SOURCE_NAME);
}

/** By then a page that has come back knows its scenes again. */
const LEAST_TIME = 5000;

/** Takes every punishment back when it is over. Returns what ends that. */
export function followViolations(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = reaction(
    () => violationStore.violationData,
    (violation, before) => {
      clearTimeout(timer);
      if (before && !violation) lift(before);
      if (violation?.countdownUntil === undefined) return;
      const left = Math.max(violation.countdownUntil - Date.now(), LEAST_TIME);
      timer = setTimeout(() => violationStore.setViolationData(undefined), left);
    },
    { fireImmediately: true },
  );
  // whatever the program or the service puts into the picture meanwhile
  const endCover = reaction(
    () => {
      const mask = violationStore.violationData && findMask();
      return mask && mask.scene?.sources[0] !== mask ? mask : undefined;
    },
    (mask) => {
      const move = { activeSource: mask!, orderP: OrderMove.ORDER_MOVE_TOP };
      if (mask) mask.scene?.moveOrderToTopOrBottom(move);
    },
  );
  return () => {
    clearTimeout(timer);
    end();
    endCover();
  };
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
  if (isEffect && !rootStore().streaming.streamSdk?.checkIsStreaming()) return;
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
export function reportViolation(enable: boolean, source: "BM" | "API"): void {
  const details = { type: ViolationType.BLACK_SCREEN_SLIENT, enable, source };
  monitorHolder.monitor?.sendEvent("VIOLATION", { et: TrackEventType.OTHER, ...details });
}

export function applyBlackScreenViolation(data: BlackScreen, { showDialog = true } = {}): void {
  const { streaming } = rootStore();
  if (!streaming.streamSdk) return;
  if (!isSameString(data.isEffect, true)) {
    const known = violationStore.violationData;
    if (known && isSameString(data.punishId, known.punishId))
      violationStore.setViolationData(undefined);
    return;
  }
  coverProgramme();
  const isSilent = isSameString(data.isSilent, true);
  const muted = violationStore.violationData?.muted ?? [];
  const seconds = Math.max(0, Number(data.punishTime) || 0);
  violationStore.setViolationData({
    type: ViolationType.BLACK_SCREEN_SLIENT,
    isEffect: true,
    isSilent,
    liveId: streaming.currentLiveDetail?.id,
    punishId: textOf(data.punishId),
    jumpLink: textOf(data.pcLink),
    countdownUntil: seconds > 0 ? Date.now() + seconds * 1000 : undefined,
    muted: isSilent ? [...muted, ...muteProgramme()] : muted,
  });
  if (showDialog) void tellPunishment(data, seconds);
}

function coverProgramme(): void {
  const mask = findMask()
    ? undefined
    : addOwnSource(SourceType.COLOR, PUNISHMENT_SOURCE_NAME, { color: 0 });
  if (mask) {
    mask.shouldSaveToCache(false);
    mask.setLocked(true);
    const preview = rootStore().streaming.displayPreview;
    preview?.setSourceTransformType(mask, TransformAction.STRETCH_SCREEN);
  }
  showViewers();
}

/** In director mode they see a change only now. */
const showViewers = () =>
  rootStore().streaming.streamSdk?.executeDirectorTransition({ duration: 0 });

/** Gives those that were open. */
function muteProgramme(): readonly string[] {
  const open = (rootStore().streaming.streamSdk?.volControls ?? []).filter(
    (control) => !control.muted && control.type !== undefined && SOUNDS.includes(control.type),
  );
  const uuids = open.map(({ uuid }) => uuid);
  volumeControls.toggleMuted(uuids, true);
  return uuids;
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

function lift({ muted = [] }: Violation): void {
  const { dialog } = rootStore();
  const mask = findMask();
  if (mask) removeSourceFromScene(mask);
  if (dialogId !== undefined) dialog.hideConfirm(DialogResult.close, dialogId);
  dialogId = undefined;
  volumeControls.toggleMuted(muted, false);
  showViewers();
}
