import { isSameString, textOf } from "#common/text.ts";
import { greenMaterialApi, type GreenScreenAnswer } from "#gateway/client/api/greenMaterialApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { getCameraSnapshot } from "#streaming/direction/cameras/cameraDiagnostics.ts";
import { VideoFrameStage } from "#streaming/direction/cameras/videoFrameStage.ts";
import type { GreenScreenParams } from "#streaming/direction/greenScreen/greenParams.ts";
import {
  getCameraGreenScreenParams,
  setGreenScreenConfig,
} from "#streaming/direction/greenScreen/greenScreen.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import type { GreenAiAnswer } from "#windows/messages/green.ts";

const GOOD = 0;
const BAD = 1;
const REFUSED: readonly unknown[] = [2, 3];
const UNAVAILABLE = "服务异常，请稍后重试";
const TOO_LATE = "请求超时，请稍后重试";
const complaints: Readonly<Record<string, string>> = {
  "E-FO-003": "检测到您未使用绿幕，无法调整",
  "E-SC-005": "检测到您使用纯色图，无法调整",
  "E-DK-006": "直播间光线不佳，请调整后重试",
};

const refuse = (message: string, more: Partial<GreenAiAnswer> = {}): GreenAiAnswer => ({
  type: "error",
  message,
  ...more,
});

/** Better parameters, worked out by the service from pictures of the camera. They hold at once. */
export async function greenScreenAiAdjust(camera: Source | undefined): Promise<GreenAiAnswer> {
  if (!camera) return refuse("当前场景中未添加摄像头元素");
  const { streaming } = rootStore();
  const least = featureSwitchStore.get("lowestPowerLevelForGreenScreen");
  if (least && (streaming.devicePowerInfo?.cpuLevel ?? least) < least)
    return refuse("当前设备性能较低，暂时无法支持，建议您更换设备哦");
  const settings = getCameraGreenScreenParams(camera);
  if (!settings) return refuse("当前摄像头元素未启用绿幕功能，请您启用后重试哦");
  try {
    return await adjust(camera, settings);
  } catch (error) {
    rendererLogger.info("[Green]adjustment failed", error);
    return refuse(UNAVAILABLE, { response: String(error) });
  }
}

async function adjust(camera: Source, settings: GreenScreenParams): Promise<GreenAiAnswer> {
  const start = Date.now();
  const { streaming, user } = rootStore();
  const { userId } = user;
  const place = streaming.displayPreview?.getSourceTransformInfo(
    camera,
    undefined,
    streaming.isInDirectorMode,
  );
  const sourceId = camera.uuid;
  const imageUrl = await getCameraSnapshot({ stage: VideoFrameStage.VIDEO_CAPTURE, sourceId });
  const outputImgUrl = await getCameraSnapshot({ sourceId });
  if (!imageUrl || !outputImgUrl) return refuse("无法获取当前直播画面，请检查摄像头或稍后再试");
  const task = {
    userParams: JSON.stringify(settings),
    transformInfo: JSON.stringify(place ?? {}, (_, value: unknown) =>
      typeof value === "object" ? value : textOf(value),
    ),
    imageUrl,
    outputImgUrl,
    userId,
  };
  const asked = { params: JSON.stringify(task), settings, sourceId: camera.id };
  const begun = await greenMaterialApi.submitTask(task);
  const { requestId, pollingTime = 2, reqExpireTime = 30 } = begun?.model ?? {};
  if (!isSameString(begun?.success, true) || !requestId)
    return refuse(UNAVAILABLE, { ...asked, response: JSON.stringify(begun) });

  const submitted = Date.now();
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, pollingTime * 1000));
    if (Date.now() - submitted >= reqExpireTime * 1000)
      return refuse(TOO_LATE, { requestId, response: JSON.stringify(begun) });
    const { success, model } = (await greenMaterialApi.getResult({ requestId, userId })) ?? {};
    if (!isSameString(success, true) || !model) continue;
    const response = JSON.stringify(model);
    const about = { ...asked, requestId, response, time: Date.now() - start };
    return { ...verdict(camera, settings, model), ...about };
  }
}

function verdict(
  camera: Source,
  settings: GreenScreenParams,
  { RetCode, Params, Quality }: NonNullable<GreenScreenAnswer["model"]>,
): GreenAiAnswer {
  if (RetCode === GOOD) return { type: "info", message: "绿幕参数优秀，无需调整" };
  if (RetCode === BAD) {
    setGreenScreenConfig({ ...settings, ...Params }, camera);
    return { type: "confirm", message: "已为您优化绿幕参数效果，请确认是否生效" };
  }
  const message = complaints[textOf(Quality?.ErrorMsg?.errorCode)] ?? UNAVAILABLE;
  return refuse(REFUSED.includes(RetCode) ? message : "");
}
