import { LinkMicType, type MultiLinkEntry, InviteState } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type { IncomingCall } from "#platform/media/programme/call.ts";
import { closeWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { updateAudioPlayoutLinkmicStatus } from "#streaming/audio/audioPlayoutControl.ts";
import { leaveDirectorMode } from "#streaming/direction/scenes/directorMode.ts";
import { getOwnCallInfo, ownRecord, peerOf } from "#streaming/linkmic/callRecord.ts";
import { callHappened } from "#streaming/linkmic/calls.ts";
import type { Wish } from "#streaming/linkmic/callStep.ts";
import { logLinkmic } from "#streaming/linkmic/usageEvents.ts";
import { isForSeveral } from "#streaming/state/callStates.ts";
import { endContest } from "#streaming/state/contestProgress.ts";
import { seatCount } from "#streaming/state/linkmicLayout.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Time for the picture to change from the director's two to one. */
const MODE_CHANGE = 2000;
const NOT_TAKEN = "连麦失败，请重试";

/** The host takes the call about which he is asked. */
export const acceptCall = (): void => callHappened({ what: "answered", accept: true });

export const denyCall = (reason = "manual"): void =>
  callHappened({ what: "answered", accept: false, reason });

/** Somebody rings. One whose call is taken already has his seat, and nobody is asked. */
export function askHost(call: IncomingCall): void {
  const { linkmic } = rootStore();
  const { userId, linkType, ext } = call;
  closeWindow({ type: WindowType.LINKMIC_LIST });
  const link_id =
    textOf(ext["link_id"]) ||
    [localStore.get(StoreKey.LOGIN_ID), userId, Date.now()].map(textOf).join("_");
  linkmic.note({ asked: { ...call, ext: { ...ext, link_id } } });
  if (!call.isTaken) {
    const details = { invitatation_send_accout_id: userId, link_id };
    logLinkmic("mlLinkAnswerPanel_EXP", details, { type: linkType, isExposure: true });
  }

  const config = (ext["config"] ?? {}) as MultiLinkEntry["parsedConfig"];
  const isRoom = isForSeveral(linkType);
  const { seats, entry } = linkmic.notes;
  const count = seats.length || seatCount(isRoom, config.maxUsersCount);
  const known = linkmic.indexOfUser(userId);
  const free = Array.from({ length: count }, (_, index) => seats[index]).findIndex(
    (seat) => !seat?.info,
  );
  linkmic.setSeat(known >= 0 ? known : Math.max(0, free), {
    info: peerOf(ext, userId),
    muted: isRoom && !isSameString(ext["tracksMask"] ?? 0, 0),
    status: InviteState.NULL,
  });
  if (!entry)
    linkmic.note({
      entry: { name: "", config: JSON.stringify(config), parsedConfig: config, icon: "" },
    });
}

export function showOnePicture(call: IncomingCall, wish: Wish): void {
  leaveDirectorMode();
  setTimeout(() => callHappened({ what: "ready", call, wish, step: "picture" }), MODE_CHANGE);
}

export async function joinContest(call: IncomingCall, wish: Wish): Promise<void> {
  try {
    const times = await answerContest(call, 2);
    callHappened({ what: "ready", call, wish, step: "contest", times });
  } catch (error) {
    fail(call, error);
  }
}

export function takeCall(call: IncomingCall, word: number, times: object | undefined): void {
  const { streaming, linkmic } = rootStore();
  const { linkmicType } = LINKMIC_TYPE_INFO[call.linkType];
  const record = { ...answerRecord(call), linkmicType, ...times };
  endContest(linkmic); // to which he had invited the caller
  linkmic.note({ contest: undefined });
  const outcome = startedEngine().LinkMicAnswerCall(
    call.userId,
    true,
    JSON.stringify(record),
    streaming.linkmicLocalClientMixStream,
    { channel: call.channel, word },
  );
  if (!outcome?.ret) {
    fail(call, outcome?.ret_code);
    return;
  }
  updateAudioPlayoutLinkmicStatus(true);
  logAnswer("mlLinkAnswerPanel_Answer_CLK", call);
}

function fail({ channel }: IncomingCall, error: unknown): void {
  if (rootStore().linkmic.incomingCallInfo?.channel !== channel) return; // it is over already
  toast.error(NOT_TAKEN);
  rendererLogger.error("[linkmic]acceptCall error", error);
  denyCall(NOT_TAKEN);
}

/** One about which the host was asked is over for him, whatever goes wrong with it, and the next one can come. */
export function refuseCall(call: IncomingCall, reasonCode: string | undefined): void {
  const { streaming, linkmic } = rootStore();
  const { userId, linkType, channel } = call;
  const wasAsked = linkmic.incomingCallInfo?.channel === channel;
  const reason = reasonCode !== undefined && { reasonCode };
  const record = wasAsked
    ? { ...answerRecord(call), linkmicType: linkType, ...reason }
    : { ...getOwnCallInfo(), ...reason };
  if (wasAsked) linkmic.note({ asked: undefined });
  if (wasAsked && linkmic.linkmicType === undefined) linkmic.clearLinkmicLayoutInfo();
  const mixMode = streaming.linkmicLocalClientMixStream;
  startedEngine().LinkMicAnswerCall(userId, false, JSON.stringify(record), mixMode);
  if (!wasAsked) return;
  logAnswer("mlLinkAnswerPanel_hungup_CLK", call);
  answerContest(call, -2).catch((error: unknown) =>
    rendererLogger.error("[linkmic]denyCall error", error),
  );
}

/** Whether he takes part in the contest for which he is called. */
async function answerContest({ linkType, ext }: IncomingCall, status: 2 | -2): Promise<object> {
  if (linkType !== LinkMicType.BB_PK) return {};
  const liveId = textOf(rootStore().streaming.currentLiveDetail?.id);
  const { model } = await linkmicApi.updatePkInfo({ pkId: ext["pkId"], status, liveId });
  const { pkPrepareStartTime, pkStartTime, pkEndTime } = model?.bbLinkPkGameDTO ?? {};
  return { pkPrepareStartTime, pkStartTime, pkEndTime };
}

const answerRecord = ({ ext }: IncomingCall) => ({
  ...ownRecord(),
  linkSubtype: ext["linkSubtype"] ?? "",
  tracksMask: 0,
  roleMask: 0,
});

function logAnswer(event: string, { userId, linkType, ext }: IncomingCall): void {
  const details = { invitatation_send_accout_id: userId, link_id: ext["link_id"] };
  logLinkmic(event, details, { type: linkType });
}
