import { DialogResult } from "#common/dialogResult.ts";
import { isCameraType } from "#common/sourceKinds.ts";
import { INVISIBLE_SOURCE_MARK } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import { sendTrace } from "#streaming/sdk/usageReports.ts";
import { confirmInLive } from "#streaming/state/confirmInLive.ts";
import { type InputVerdict, isHeardTwice, isTooSlow } from "#streaming/state/inputRules.ts";
import { judgeInput } from "#streaming/state/judgeInput.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Looks at the host's cameras and microphones before a start; he decides whether they will do. */

const SMALL_INPUT: Record<Exclude<InputVerdict, "enough">, { advice: string; event: string }> = {
  "below-model": {
    advice: "建议检查摄像头是否连接到蓝色的USB3.0接口",
    event: "InputLessThanQVMaxResolution",
  },
  "at-model": {
    advice: "可能因为当前摄像头采集分辨率较低，建议可以更换摄像头以达到更好的直播效果",
    event: "InputGreaterThanOrEqualQVMaxResolution",
  },
  "too-small": { advice: "建议尽快检查输入设备", event: "InputLessThanOutputResolution" },
};
const SAMPLES = 5;
const SAMPLE_EVERY = 200;

const sources = (): readonly Source[] =>
  startedEngine().getCurrentScene()?.getSourceListFlat() ?? [];

/** False when the host would rather look after his devices. */
export async function acceptInputs(): Promise<boolean> {
  if (!(await acceptResolution())) return false;
  const isSlow = sources().some(
    (source) => isCameraType(source.type) && isTooSlow(source.getSourceFps()),
  );
  if (isSlow)
    toast.warning("检测到当前输入帧率过低，可能会影响您的正常直播，建议尽快检查输入设备", {
      seconds: 5,
    });
  return acceptEcho();
}

/** Once a live: who goes on after a pause has turned to his camera already. */
async function acceptResolution(): Promise<boolean> {
  const { streaming, user } = rootStore();
  const verdict = judgeInput(streaming);
  const liveId = streaming.currentLiveDetail?.id;
  const key = StoreKey.SMALL_INPUT_ACCEPTED_FOR;
  if (verdict === "enough" || (liveId && localStore.get(key) === liveId)) return true;
  const { advice, event } = SMALL_INPUT[verdict];
  const answer = await confirmInLive({
    title: "温馨提示",
    content: `检测到当前输入分辨率低于1080P（1920x1080），可能造成画质模糊，会切换至720P（1280x720）推流，${advice}`,
    okText: "继续直播",
    showCancel: true,
    cancelText: "取消",
  });
  sendTrace(startedEngine(), event, { confirm: answer, userId: user.userId, liveId });
  const isAccepted = answer === DialogResult.confirm;
  if (isAccepted && liveId) localStore.set(key, liveId);
  return isAccepted;
}

async function acceptEcho(): Promise<boolean> {
  const { volControls } = startedEngine();
  for (let sample = 0; sample < SAMPLES; sample++) {
    if (sample > 0) await new Promise((done) => setTimeout(done, SAMPLE_EVERY));
    const sounds = volControls.map((control) => {
      const { peak = 0, peakHold = 0 } = control.bridge.GetVolLevels();
      return { sourceType: control.sourceType, muted: control.muted, peak, peakHold };
    });
    if (!isHeardTwice(sounds)) return true;
  }
  const controls = volControls.map((control) => control.toJs());
  rendererLogger.info("[footer]开播设备重音排查", JSON.stringify(controls));
  const answer = await confirmInLive({
    title: "温馨提示",
    content:
      "当前麦克风和摄像头/采集卡同时收声，可能会引起重音回声问题，建议静音其中一个保障直播体验",
    okText: "继续直播",
    showCancel: true,
    cancelText: "取消",
  });
  return answer === DialogResult.confirm;
}

/** Sources that viewers would see or hear. */
export const countShownSources = (): number =>
  sources().filter(({ name }) => !name.includes(INVISIBLE_SOURCE_MARK)).length;
