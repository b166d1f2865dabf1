import type { StreamSdkBridge } from "#streaming/sdk/bridge/streamSdkBridge.ts";
import { reportLayout } from "#streaming/sdk/layoutReport.ts";
import { takePureState, takeState } from "#streaming/sdk/pushStream.ts";
import * as requests from "#streaming/sdk/requests.ts";
import {
  restoreSceneList,
  restoreScenes,
  restoreSounds,
  restoreSource,
} from "#streaming/sdk/restoreScenes.ts";
import { sendDecoration, sendPerformance } from "#streaming/sdk/roomStatistics.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import {
  basicLogInfo,
  pushFeature,
  sendPcBasicLog,
  sendPureLog,
  sendPvLog,
  sendStartTimes,
  sendStreamActionLog,
} from "#streaming/sdk/usageReports.ts";

/** What windows ask of the engine without a rule of the engine's own, by the bridge's operation. */
const operations = {
  // device
  getYqdid: "GetYqdid",
  setAeroEnabled: "SetAeroEnabled",
  getDevicePowersInfo: "GetDevicePowersInfo",
  getGPUAdapterInfo: "GetGPUAdapterInfo",
  preventScreenLock: "PreventScreenLock",
  getScreenColor: "GetScreenColor",
  checkSourceInputTypeValid: "InputTypeValid",
  getNetWorkState: "GetNetWorkState",
  setServerLocalTimeMsGap: "SetServerLocalTimeMsGap",
  // stream
  getStreamSettings: "GetStreamSettings",
  setSyncAudioVideo: "SyncAudioVideo",
  setAppInfo: "SetAppInfo",
  setRtcVideoAlgLevel: "SetRtcVideoAlgLevel",
  setEnableVideoThreadLog: "EnableVideoThreadLog",
  // sound
  asynFFmpegSeparateAudio: "AsynFFmpegSeparateAudio",
  onVolumeControlActive: "RegisterListenActiveVolControl",
  getDefaultVolControls: "GetVolControlBeforeRegisCallBack",
  GetAllAudioSettings: "GetAllAudioSettings",
  SetAllAudioSettings: "SetAllAudioSettings",
  SetAudioPlayoutEnable: "SetAudioPlayoutEnable",
  SetAudioPlayoutText: "SetAudioPlayoutText",
  SetAudioPlayoutVolume: "SetAudioPlayoutVolume",
  SetAudioPlayoutRate: "SetAudioPlayoutRate",
  SetAudioPlayoutPitch: "SetAudioPlayoutPitch",
  SetAudioPlayoutCallback: "SetAudioPlayoutCallback",
  // preview and files
  saveCacheFile: "SaveCacheFile",
  SetDrawSpacingHelper: "SetDrawSpacingHelper",
  getExternValue: "GetExternValue",
  saveExternValue: "SaveExternValue",
  updateFontList: "UpdateFontList",
  installFontList: "InstallFonts",
  // detection and on-device intelligence
  CallButtonAction: "CallButtonAction",
  StopBeforeLiveDetect: "StopBeforeLiveDetect",
  GetVideoFrame: "AiCopilotGetSnapShot",
  StartExceptionDetect: "StartExceptionDetect",
  GetExceptionDetectResult: "GetExceptionDetectResult",
  setTerminalAIConfig: "SetTerminalAIConfig",
  stopTerminalAIStream: "TerminalAIStopStream",
  doProductSnapshot: "ClipraVerifySnapshot",
  // drawn into windows
  startNativeRender: "NativeRenderStart",
  updateNativeRender: "NativeRenderUpdate",
  endNativeRender: "NativeRenderEnd",
  startShowGift: "StartShowGift",
  setGiftShowWindowNum: "SetGiftShowWindowNum",
  setGiftPos: "SetGiftPos",
  giftPlayerStateCallback: "GiftPlayerStateCallback",
  // the engine's processes
  setServerDisconnectCallback: "SetServerDisconnectCallback",
  SetServerFreezeCallback: "SetServerFreezeCallback",
  KillServerProcess: "KillServerProcess",
  exitServer: "ExitServer",
  initBackRenderProcess: "BackRenderProcessInit",
  uninitBackRenderProcess: "BackRenderProcessUninit",
  // link-mic
  LinkMicInitRoom: "LinkMicInitRoom",
  LinkMicInviteUser: "LinkMicInviteUser",
  LinkMicAnswerCall: "LinkMicAnswerCall",
  LinkMicCancelCall: "LinkMicCancelCall",
  LinkMicMuteSelf: "LinkMicMuteSelf",
  LinkMicMuteRemote: "LinkMicMuteRemote",
  LinkMicKickUser: "LinkMicKickUser",
  LinkMicLeaveRoom: "LinkMicLeaveRoom",
  LinkMicReleaseRoom: "LinkMicReleaseRoom",
  LinkMicReconnectRoom: "LinkMicReconnectRoom",
  LinkMicUpdateLayout: "LinkMicUpdateLayout",
  LinkMicUpdatePkInfo: "LinkMicUpdatePkInfo",
  LinkMicUpdateUserTracksMask: "LinkMicUpdateUserTracksMask",
  LinkMicRegisterVideoFrameSource: "LinkMicRegisterVideoFrameSource",
  LinkMicRemoveVideoFrameSource: "LinkMicRemoveVideoFrameSource",
  SetLinkMicType: "SetLinkMicType",
  LinkMicSetRoomEventCallback: "LinkMicSetRoomEventCallback",
  LinkMicSetErrorCallback: "LinkMicSetErrorCallback",
} as const satisfies Readonly<Record<string, keyof StreamSdkBridge>>;

/** Operations with rules of their own, by the function that carries them out for an engine. */
const rules = {
  ...requests,
  restoreSceneCacheOrAutoSource: restoreScenes,
  restoreSceneCache: restoreSceneList,
  restoreSourceCache: restoreSource,
  restoreAudioSourceCache: restoreSounds,
  streamStateHandler: takeState,
  pureStreamStateHandler: takePureState,
  batchSendLogs: sendPerformance,
  reportAIState: sendDecoration,
  collectSourceInfoToReport: reportLayout,
  sendPureLog,
  sendPvLog,
  sendStreamActionLog,
  sendAppStartAndInitSdkTimeLog: sendStartTimes,
  sendPcBacisLog: sendPcBasicLog,
  getBasicLogInfo: basicLogInfo,
  getPushFeature: pushFeature,
} as const;

type Rules = {
  [Name in keyof typeof rules]: (typeof rules)[Name] extends (
    engine: StreamSdk,
    ...args: infer Args
  ) => infer Result
    ? (...args: Args) => Result
    : never;
};

type Operations = {
  [Name in keyof typeof operations]: StreamSdkBridge[(typeof operations)[Name]];
};

abstract class WithBridge {
  abstract readonly bridge: StreamSdkBridge;
}
for (const [name, native] of Object.entries(operations)) {
  Object.defineProperty(WithBridge.prototype, name, {
    value(this: WithBridge, ...args: unknown[]): unknown {
      return Reflect.apply(
        this.bridge[native] as (...args: unknown[]) => unknown,
        this.bridge,
        args,
      );
    },
    writable: true,
    configurable: true,
  });
}

for (const [name, rule] of Object.entries(rules)) {
  Object.defineProperty(WithBridge.prototype, name, {
    value(this: WithBridge, ...args: unknown[]): unknown {
      return Reflect.apply(rule, undefined, [this, ...args]);
    },
    writable: true,
    configurable: true,
  });
}

/** The engine's operations that need no place in its class. */
export const EngineOperations = WithBridge as abstract new () => WithBridge & Operations & Rules;
