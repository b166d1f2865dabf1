import { bridgeModel } from "#streaming/sdk/bridge/bridgeModel.ts";
import type { SourceBridge } from "#streaming/sdk/bridge/sourceBridge.ts";
import { LifeCycleHookBase } from "#streaming/sdk/models/lifeCycleHookBase.ts";

/** What is asked of a source without a rule of the model's own. */
export const SourceOperations = bridgeModel<SourceBridge>()(
  {
    setUneditable: "SetUneditable",
    setSelected: "setSelected",
    setName: "setName",
    getOrder: "Order",
    setOrder: "SetOrder",
    /** In director mode: on the air at once. */
    executeTransition: "Transition",
    /** Whether it is kept for the next start. */
    shouldSaveToCache: "SetLocalSaved",
    getLocalSaved: "GetLocalSaved",
    /** It goes by itself, whatever becomes of this page, and is never kept. */
    endsBy: "SetEnding",
    getSourceProperty: "GetSourceProperty",
    getSettings: "GetSettings",
    onPropertyButtonClick: "onPropertyButtonClick",
    // films, music and slides
    MediaNext: "MediaNext",
    MediaPrevious: "MediaPrevious",
    MediaRestart: "MediaRestart",
    MediaPlay: "MediaPlay",
    MediaPause: "MediaPause",
    MediaStop: "MediaStop",
    /** In milliseconds. */
    MediaSetTime: "MediaSetTime",
    MediaGetState: "MediaGetState",
    SetMediaPosCallBack: "SetMediaPosCallBack",
    SetMediaStateCallBack: "SetMediaStateCallBack",
    UnsetMediaCallBack: "UnsetMediaCallBack",
    setMonitoringType: "SetMonitoringType",
    // cameras
    SetMobileCameraCallBack: "SetMobileCameraCallBack",
    setCameraConnectCallBack: "SetCameraConnectCallBack",
    setInputCameraConnectCallBack: "SetInputCameraConnectCallBack",
    getSourceFps: "GetSourceFps",
    /** Records what the source itself shows. */
    startRecord: "StartRecord",
    startDetect: "StartDetect",
    stopDetect: "StopDetect",
  },
  LifeCycleHookBase,
);
