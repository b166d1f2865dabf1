import { settings } from "#common/settings.ts";
import { subject } from "#localservice/subject.ts";

const driverPage = `${settings.documentsAddress}/graphics-driver`;

const engineSubject = subject({
  title: "Engine",
  documents: {
    sdk: {
      ids: ["3fe1e1d11f9b4f88bb13524ff4485f16"],
      content: {
        use25fpsWhiteListMainUserId: [],
        videoDataMinGap: 0,
        VirtualCameraList: ["OBS Virtual Camera"],
        cameraResolutionConfig_V1: [],
        computingPowerMatchConfig: { allMatchRule: [], gpuMatchRule: [] },
        RapidLiveParams: [
          {
            strategy_level: 1,
            modules: [
              { name: "video_encode", enable: true },
              { name: "1080p_enable", enable: false },
            ],
          },
        ],
        RapidLivePowerRange: { min_power: 0, max_power: 100 },
      },
    },
    computingPowerLevels: {
      ids: ["ffd00ad7fee741c99a8d8bd26ef9d38a", "9505f725c4c74dadb15ea4376a7cd94d"],
      content: {
        CPU_Power_Level: {
          1: { min_power: 0, max_power: 20 },
          2: { min_power: 21, max_power: 50 },
          3: { min_power: 51, max_power: 100 },
        },
        GPU_Power_Level: {
          1: { min_power: 0, max_power: 20 },
          2: { min_power: 21, max_power: 50 },
          3: { min_power: 51, max_power: 100 },
        },
        Device_Power_Level: {},
        PyxoBeauty_Power_Level: {},
      },
    },
    /** A power of 0: every machine may send 1080p, else a dialog opens at each start. */
    resolution1080: {
      ids: ["a5a1cdb7ccbe4d9f88a9d4c5897b9bd6"],
      content: { "1080pConfig": { cpuList: [], cpuPower: 0 }, "1080pNotJudgeCpuUids": [] },
    },
    terminalAi: {
      ids: ["c6f9c91b058d4ac69851c7e45643c5c1"],
      content: { anchorLevel: 0, versionBlackList: [] },
    },
    videoSourceLimit: {
      ids: ["27ae4b23a47e4aa29aa5d9f2f12754dd"],
      content: { videoSourceExceedLimitTime: 10, videoSourceExceedLimitPercent: 0.5 },
    },
    gpuDrivers: {
      ids: ["08854b09913c4c82bfbc75c866efb3a2"],
      content: {
        gpuDriverSetting: {
          nvidia: { latestVersion: "550.54.14", downloadUrl: driverPage },
          intel: { latestVersion: "32.0.101.6078", downloadUrl: driverPage },
          amd: { latestVersion: "32.0.12019.1028", downloadUrl: driverPage },
        },
      },
    },
  },
  permissions: ["1080p", "dynamic1080p", "hasVideoSourceExceedLimit"],
});
export default engineSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    engine: typeof engineSubject;
  }
}
