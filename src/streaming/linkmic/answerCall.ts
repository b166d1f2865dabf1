import { LinkMicType } from "#common/linkmic.ts";
import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { updateAudioPlayoutLinkmicStatus } from "#streaming/audio/audioPlayoutControl.ts";
import { leaveDirectorMode } from "#streaming/direction/scenes/directorMode.ts";
import { ownRecord } from "#streaming/linkmic/callRecord.ts";
import { logLinkmic } from "#streaming/linkmic/usageEvents.ts";
import { running } from "#streaming/sdk/programme.ts";
import type { IncomingCall } from "#streaming/state/linkmicStore.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedSdk } from "#streaming/state/startedSdk.ts";

/** Time for the picture to change from the director's two to one. */
const MODE_CHANGE = 2000;

/** The host takes the call that is waiting. */
export function answerCall(): void {
  const { streaming, linkmic } = rootStore();
  const { incomingCallInfo: call } = linkmic;
  if (!call) return;
  const { number: word } = running().word;
  if (!streaming.isInDirectorMode) {
    void acceptCall(call, word);
    return;
  }
  toast.info("已自动切换至普通模式");
  leaveDirectorMode();
  setTimeout(() => void acceptCall(call, word), MODE_CHANGE);
}

async function acceptCall(call: IncomingCall, word: number): Promise<void> {
  const { streaming, linkmic } = rootStore();
  const isOver = () => linkmic.incomingCallInfo !== call; // another one may ring by now
  if (isOver()) return;
  try {
    const times = await reportContest(call, 2);
    if (isOver()) return;
    const { linkmicType } = LINKMIC_TYPE_INFO[call.linkType];
    const record = { ...answerRecord(call), linkmicType, ...times };
    const outcome = startedSdk().LinkMicAnswerCall(
      call.userId,
      true,
      JSON.stringify(record),
      streaming.linkmicLocalClientMixStream,
      { channel: call.channel, word },
    );
    if (!outcome?.ret) throw new Error(textOf(outcome?.ret_code));
    updateAudioPlayoutLinkmicStatus(true);
    logAnswer("mlLinkAnswerPanel_Answer_CLK", call);
  } catch (error) {
    if (isOver()) return;
    const text = "连麦失败，请重试";
    toast.error(text);
    rendererLogger.error("[linkmic]acceptCall error", error);
    void denyCall(text);
  }
}

/** Whatever goes wrong with it, the call is over for this host and the next one can come. */
export async function denyCall(reasonCode = "manual"): Promise<void> {
  const { streaming, linkmic } = rootStore();
  const call = linkmic.incomingCallInfo;
  if (!call) return;
  const record = { ...answerRecord(call), linkmicType: call.linkType, reasonCode };
  linkmic.onUserLeftById(call.userId);
  linkmic.incomingCallInfo = undefined;
  linkmic.clearLinkmicLayoutInfo();
  try {
    startedSdk().LinkMicAnswerCall(
      call.userId,
      false,
      JSON.stringify(record),
      streaming.linkmicLocalClientMixStream,
    );
    logAnswer("mlLinkAnswerPanel_hungup_CLK", call);
    await reportContest(call, -2);
  } catch (error) {
    rendererLogger.error("[linkmic]denyCall error", error);
  }
}

/** Whether he takes part in the contest for which he is called. */
async function reportContest({ linkType, ext }: IncomingCall, status: 2 | -2) {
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
