import {
  type DetectFinding,
  type OptimizeOutcome,
  type SolutionAction,
  DiagnosisMessageKind,
  DiagnosisSolutionAction as Action,
} from "#common/diagnosis.ts";
import { ExceptionActionType } from "#common/exceptions.ts";
import { settings } from "#common/settings.ts";
import { VideoEncoderType } from "#common/stream.ts";
import { FrameRate, Resolution } from "#common/streamSettings.ts";
import { isSameString, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { liveDiagnosisDefaults } from "#renderer/diagnosis/liveDiagnosisDefaults.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { findVolControl } from "#streaming/diagnostics/devices.ts";
import { setOrvApmParams } from "#streaming/diagnostics/soundCare.ts";
import { openSourceEditWindow } from "#streaming/direction/editors/editWindows.ts";
import { tellOfSmallerFilm } from "#streaming/direction/newSources/smallerFilm.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const NO_SOURCE = "当前场景下没有找到该元素哦";

interface Fix {
  readonly action: SolutionAction;
  /** Of the finding's tip. */
  readonly params: { readonly link?: string } | undefined;
}

/** What the program does itself. Gives the warning of one that could not be carried out. */
const clientFixes: Partial<Record<string, (fix: Fix) => string | undefined>> = {
  [Action.OPEN_CAMERA_SETTING]: editSource,
  [Action.OPEN_SOURCE_SETTING]: editSource,
  [Action.OPEN_VOL_CONTROL]() {
    openMixer();
    return undefined;
  },
  [Action.SET_MUTE]({ action: { uuid, param } }) {
    if (!uuid || param === undefined) return undefined;
    const control = findVolControl(uuid);
    if (!control) return NO_SOURCE;
    volumeControls.toggleMuted([control.uuid], isSameString(param, true));
    return undefined;
  },
  [Action.SET_ORVAPM_SETTING]({ action: { uuid, param } }) {
    if (!uuid || !param) return undefined;
    const control = findVolControl(uuid);
    if (!control) return NO_SOURCE;
    setOrvApmParams(control, param);
    return undefined;
  },
  [Action.SWITCH_LOW_POWER_MODE]() {
    const { showHwEncodeSwitch, openHwEncode } = rootStore().streaming.globalSetting;
    if (!showHwEncodeSwitch || openHwEncode) return sendLess();
    encodeOnAdapter();
    return undefined;
  },
  [Action.OPEN_DRIVER_DOWNLOAD_PAGE]() {
    openExternal(`${settings.documentsAddress}/graphics-driver`);
    return undefined;
  },
  [Action.OPEN_LINK]({ params }) {
    if (!params?.link) return "操作失败，请稍后重试";
    openExternal(params.link);
    return undefined;
  },
};

function editSource({ action: { uuid } }: Fix): string | undefined {
  if (!uuid) return undefined;
  const source = startedEngine().getSourceByUuid(uuid);
  if (!source) return NO_SOURCE;
  openSourceEditWindow(source);
  return undefined;
}

/** Where no adapter can help: the smaller size from the next push on, else fewer pictures at once. */
function sendLess(): string | undefined {
  const { streaming } = rootStore();
  const { resolutionType, fpsType } = streaming.globalSetting;
  if (resolutionType !== Resolution.RESOLUTION_720X1280) {
    const mayKeepRate = fpsType !== FrameRate.FRAME_30FPS;
    streaming.updateGlobalSetting({
      resolutionType: Resolution.RESOLUTION_720X1280,
      ...(!mayKeepRate && { fpsType: FrameRate.FRAME_25FPS }),
    });
    return undefined;
  }
  if (fpsType === FrameRate.FRAME_20FPS) return "当前分辨率和帧率已是最低，请关闭其他程序";
  streaming.updateGlobalSetting({ fpsType: FrameRate.FRAME_20FPS });
  return undefined;
}

/** The large upright size stays, any other becomes the smaller one. */
export function encodeOnAdapter(): void {
  const { streaming } = rootStore();
  const { ResolutionType } = startedEngine().getStreamSettings();
  const isLarge = isSameString(ResolutionType, Resolution.RESOLUTION_1080X1920);
  const size = isLarge ? Resolution.RESOLUTION_1080X1920 : Resolution.RESOLUTION_720X1280;
  startedEngine().mediaSwitch(size, VideoEncoderType.ENCODER_H265_HARDWARE);
  streaming.updateGlobalSetting({ openHwEncode: true, resolutionType: size });
}

/**
 * Carries out what a finding before the live advises. What the engine must do is answered later, by a
 * toast in place of the first.
 */
export function execOptimizeAction(
  finding: DetectFinding,
  { slient = false } = {},
): OptimizeOutcome {
  const outcome = { content: "", success: true };
  const config = rootStore().exceptionDetect.getBeforeLiveDetectConfig();
  const tip = config?.tipConfigMap[textOf(finding.tipType)];
  for (const action of finding.args?.actions ?? []) {
    const type = textOf(action.actionType || tip?.actionType || Action.NULL);
    rendererLogger.info("execOptimizeAction actionType: ", type);
    const words = config?.detectActionConfigMap[type];
    if (!tip || !words) continue;
    outcome.content = words.actionTip ?? "操作成功";
    const key = textOf(action.actionType);
    const isAnsweredLater = words.tipType === DiagnosisMessageKind.ASYNC_MESSAGE;
    const isTold = !slient && words.actionTip !== undefined;
    if (isAnsweredLater) toast.info("正在处理中，请稍候...", { key, seconds: 10 });
    if (!isClients(action)) {
      const { content } = outcome;
      askEngine({ ...action, actionType: type }, (text) =>
        tellEnd({ text, key, content, type, finding, isTold: isTold || isAnsweredLater }),
      );
      continue;
    }
    const warning = clientFixes[type]?.({ action, params: tip.actionParams });
    if (warning) Object.assign(outcome, { content: warning, success: false });
    if (isTold && !isAnsweredLater)
      toast[outcome.success ? "success" : "warning"](outcome.content, { key });
  }
  return outcome;
}

/** One that names none of its own is the engine's. */
const isClients = ({ actionType }: SolutionAction) =>
  actionType !== undefined &&
  [Action.NULL, ...liveDiagnosisDefaults.clientActions].some((known) =>
    isSameString(known, actionType),
  );

const askEngine = (action: SolutionAction, callback: (text: string) => void) =>
  startedEngine().CallLiveAction(action, callback, { autoRelease: true });

const isDone = (text: string) =>
  isSameString((safeJsonParse(text) as { result?: unknown } | undefined)?.result, true);

const NO_TASK_MANAGER = "这台电脑没有任务管理器，请直接关闭占用较高的程序";
/** Where the system has no such program another try would end the same. */
const failures: Readonly<Record<string, string>> = {
  [Action.OPEN_TASK_MGR]: NO_TASK_MANAGER,
  [Action.OPEN_BATTERY_SETTING]: "这台电脑没有电源设置程序",
  [Action.OPEN_SLEEP_SETTING]: "这台电脑没有电源设置程序",
  [Action.OPEN_PROXY_SETTING]: "这台电脑没有网络设置程序",
  [Action.OPEN_FILE_MGR]: "这台电脑没有文件管理器",
  [Action.OPEN_FILE_MRG_WITH_PATH]: "这台电脑没有文件管理器",
};

/** By a button that he presses on the air. */
export function openTaskManager(): void {
  startedEngine()
    .CallButtonAction(ExceptionActionType.OPEN_TSKMGR)
    ?.catch((error: unknown) => {
      rendererLogger.info("[room-status]no task manager", error);
      toast.error(NO_TASK_MANAGER, { key: textOf(Action.OPEN_TASK_MGR) });
    });
}

interface End {
  text: string;
  key: string;
  content: string;
  type: string;
  finding: DetectFinding;
  /** Else the host hears only of a failure. */
  isTold: boolean;
}

function tellEnd({ text, key, content, type, finding, isTold }: End): void {
  if (!isDone(text)) {
    const known = failures[type];
    if (known) toast.error(known, { key });
    else toast.error("操作失败，请重试", { key, seconds: 3 });
    return;
  }
  if (isTold) toast.success(content, { key });
  if (type === textOf(Action.REDUCE_VIDEO_BITRATE))
    reportCostReduction({
      mainType: "make",
      subType: "lowerVideoBitrate",
      scene: "before-live-detect",
      extraInfo: JSON.stringify(finding),
    });
}

/** The engine makes a smaller film of a source's, and the source plays that one. */
export function handleHighBitrateVideo(uuid: string): void {
  const making = new Promise<boolean>((resolve) => {
    askEngine({ uuid, actionType: Action.REDUCE_VIDEO_BITRATE }, (text) => {
      const isSuccess = isDone(text);
      rendererLogger.info("[live-detect]handleHighBitrateVideo isSuccess", isSuccess);
      resolve(isSuccess);
    });
  });
  void tellOfSmallerFilm(uuid, making);
}
