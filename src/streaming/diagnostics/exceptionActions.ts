import {
  type AutoOptimizeAction,
  type DetectedException,
  AutoOptimizeActionType,
  ExceptionActionType,
} from "#common/exceptions.ts";
import { isSameString, textOf } from "#common/text.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { exceptionDetectDefaults } from "#renderer/diagnosis/exceptionDetectDefaults.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { findVolControl, refreshCameraDevice } from "#streaming/diagnostics/devices.ts";
import { handleHighBitrateVideo, openTaskManager } from "#streaming/diagnostics/optimizeActions.ts";
import { setOrvApmParams } from "#streaming/diagnostics/soundCare.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";

type Args = NonNullable<DetectedException["data"]>["args"];

/** The options that hold while a live runs. */
export const duringLiveOptions = (): typeof exceptionDetectDefaults.options =>
  rootStore().exceptionDetect.getDuringLiveDetectConfig()?.options ??
  exceptionDetectDefaults.options;

const isAmong = (disabled: readonly unknown[], type: unknown) =>
  disabled.some((known) => Number(known) === Number(type));

/** The button of an exception, wherever the host presses it. */
export function runExceptionAction(actionType: unknown, args: Args): void {
  rendererLogger.info("[room-status] EVENT_CALL_DETECT_ACTION", actionType);
  if (isAmong(duringLiveOptions().disableDetectionActions, actionType)) return;
  if (isSameString(actionType, ExceptionActionType.OPEN_TSKMGR)) openTaskManager();
  else if (isSameString(actionType, ExceptionActionType.OPEN_VOLCONTROL)) openMixer();
  else if (isSameString(actionType, ExceptionActionType.AUTO_OPTIMIZE))
    for (const action of Array.isArray(args?.actions) ? args.actions : []) mend(action);
}

function mend({ uuid = "", type = AutoOptimizeActionType.NULL, param }: AutoOptimizeAction): void {
  if (isAmong(duringLiveOptions().disableAutoOptimizeActions, type)) return;
  const done = fixes[textOf(type)]?.(uuid, param);
  if (done) toast.success(done);
}

const mayChangeVolume = () => violationStore.allows(ControlledPermission.VOLUME_CHANGE);

/** Each says what it has done. */
const fixes: Partial<Record<string, (uuid: string, param: unknown) => string | undefined>> = {
  [AutoOptimizeActionType.MUTE](uuid, param) {
    const control = param && mayChangeVolume() ? findVolControl(uuid) : undefined;
    if (!control) return undefined;
    volumeControls.toggleMuted([control.uuid], isSameString(param, true));
    return "已为您调整元素的静音状态";
  },
  [AutoOptimizeActionType.SET_VOLUME](uuid, param) {
    const control = param && mayChangeVolume() ? findVolControl(uuid) : undefined;
    if (!control || !Number.isFinite(Number(param))) return undefined;
    volumeControls.setVolume(control.uuid, Number(param));
    return "已为您调整元素的音量";
  },
  [AutoOptimizeActionType.SET_ORVAPM_PARAM](uuid, param) {
    const control = param ? findVolControl(uuid) : undefined;
    if (!control) return undefined;
    setOrvApmParams(control, param);
    return "已为您调整元素的降噪效果";
  },
  [AutoOptimizeActionType.CAMERA_UPDATE]: (uuid) =>
    refreshCameraDevice(uuid) ? "已为您刷新摄像头画面" : undefined,
  [AutoOptimizeActionType.OPEN_URL](_, param) {
    const { url } = (param ?? {}) as { url?: string };
    if (!url) return undefined;
    openExternal(url);
    return "已为您打开链接";
  },
  [AutoOptimizeActionType.REDUCE_VIDEO_BITRATE](uuid) {
    handleHighBitrateVideo(uuid);
    return undefined;
  },
};
