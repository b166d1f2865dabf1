import { subject } from "#localservice/subject.ts";

const programStartSubject = subject({
  title: "Program start",
  documents: {
    /** Read at the program's start, and once more by the workbench for its crash rules. */
    STARTUP_CONFIG: {
      ids: ["234606", "f94dfd3db43241629b018b128c321324"],
      content: {
        enableClientUpdate: true,
        logFileLimitSizeByKB: 102_400,
        virtualCameraLimitLevel: 6,
        syncronSceneUploadFileSize: 204_800,
        startStreamErrorNumLimit: 3,
        zbtStreamSuccessRateConfig: {
          minIntervalForNormal: 3,
          maxIntervalForNormal: 60,
          minIntervalForVIP: 1,
          maxIntervalForVIP: 60,
          liveIdListForVIP: [],
          streamStatusReportExceedTime: 10,
        },
        resourceLevelConfig: {
          high: { min: 5, max: 6 },
          low: { min: 0, max: 1 },
          blackUidList: [],
          whiteUidList: [],
          superWhiteUidList: [],
        },
        enableSupportProcess: { whiteList: [], blackList: [], enable: true },
        crashReportNumLimit: 3,
        isCrashReloadPage: true,
        useStreamingContainerWindowGpuList: [],
      },
    },
    CLIENT_BASE_CONFIG: {
      ids: ["c6ccecd4ee564935a8938208871fb200", "a5a6e2034d0d4e66b109c34241d0ac45"],
      content: {
        clientConfig: [],
        switchConfig: [
          { id: "enableRecordCommonLog", value: "true", type: "bool" },
          { id: "local_media_max_size", value: "2048", type: "int" },
          { id: "enableAiCopilot", value: "true", type: "bool" },
          { id: "enableGreenAuto", value: "true", type: "bool" },
          { id: "enableLiveCopilotAutoDetect", value: "true", type: "bool" },
          { id: "enableShowHwEncode", value: "true", type: "bool" },
        ],
      },
    },
    BASIC_BLACK: {
      ids: ["654b6745b2fd4c15b110086557e39417", "370c4c23a8d94cfb9bcde22652b0a766"],
      content: { hardwareGraphicsList: [] },
    },
    ORV_APM: {
      ids: ["0aa597b19e384c888bef648de5ebc673", "349793d50b894342974b5c7b6168d4bd"],
      content: {},
    },
    processExitTimeout: { ids: ["4b0a7ade99bf4e56a134d0513c9eb1da"], content: 5000 },
  },
  permissions: [
    "enableExitServer",
    "enableGetGpuInfo",
    "enableRetryRequest",
    "enableSaveCacheFilePeriodically",
    "enableSupportUploadLog",
  ],
});
export default programStartSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    programStart: typeof programStartSubject;
  }
}
