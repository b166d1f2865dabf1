/*
 * Builds a base class whose methods pass calls on to the bridge under the names that windows use.
 * The `operations` table is the single source: a loop defines one method per entry on the
 * prototype when the module loads, and a mapped type derives the matching signatures. A subclass
 * supplies `bridge`, which is looked up at each call. A new entry in the table is therefore enough
 * to add an operation, provided `StreamSdkBridge` has a member of that name.
 */
import type { StreamSdkBridge } from "#streaming/sdk/bridge/streamSdkBridge.ts";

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

/**
 * Each window-side name takes the type of its bridge member: `installFontList`, for example, has
 * the parameters and result of `InstallFonts`. The literal types kept by `as const` make this
 * possible.
 */
type Operations = {
  [Name in keyof typeof operations]: StreamSdkBridge[(typeof operations)[Name]];
};

/**
 * Holds the generated methods on its prototype. `bridge` is abstract, so a subclass must provide
 * it before any of them is called.
 */
abstract class WithBridge {
  abstract readonly bridge: StreamSdkBridge;
}
for (const [name, native] of Object.entries(operations)) {
  // The methods sit on the prototype, so all subclasses share them and can override them. They are
  // writable because an inherited read-only property would make a plain assignment on an instance
  // throw in module code.
  Object.defineProperty(WithBridge.prototype, name, {
    value(this: WithBridge, ...args: unknown[]): unknown {
      // The bridge is passed as `this`, since its methods use `this.nativeIns` and private fields;
      // calling the looked-up function bare would lose them. Arguments and result go through
      // unchanged. The method itself must likewise be called on its object, as it finds the bridge
      // through `this`.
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

/**
 * The type checker cannot see properties defined in a loop, so the cast adds them. It stays true
 * only while the loop and `Operations` both go by the same table.
 */
export const BridgeOperations = WithBridge as abstract new () => WithBridge & Operations;
