import { exceptionDetectConfig } from "#localservice/exceptionDetectConfig.ts";
import { moduleAddress, moduleNames, VERSION } from "#localservice/modules.ts";
import { SavedState } from "#localservice/savedState.ts";

/**
 * The configuration documents: under which ids the program asks for each (one for both environments, or
 * one for pre and one for online) and what it holds until another text is published.
 */
const documents = {
  RUNTIME_ASSETS: {
    ids: ["a55e6947c91f438d85dda368345dd807", "504a11b45d5b4f5ab6b356ca46615e68"],
    content: { data: [] },
  },
  CLIENT_BASE_CONFIG: {
    ids: ["c6ccecd4ee564935a8938208871fb200", "a5a6e2034d0d4e66b109c34241d0ac45"],
    content: {
      clientConfig: [],
      switchConfig: [
        { id: "enableRecordCommonLog", value: "true", type: "bool" },
        { id: "local_media_max_size", value: "2048", type: "int" },
        { id: "enableAiCopilot", value: "true", type: "bool" },
        { id: "enableShowHwEncode", value: "true", type: "bool" },
      ],
    },
  },
  /** Read at the program's start, and once more by the workbench for its crash rules. */
  STARTUP_CONFIG: {
    ids: ["234606", "f94dfd3db43241629b018b128c321324"],
    content: {
      enableClientUpdate: true,
      logFileLimitSizeByKB: 102_400,
      virtualCameraLimitLevel: 6,
      syncronSceneUploadFileSize: 204_800,
      startStreamErrorNumLimit: 3,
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
  BASIC_BLACK: {
    ids: ["654b6745b2fd4c15b110086557e39417", "370c4c23a8d94cfb9bcde22652b0a766"],
    content: { hardwareGraphicsList: [] },
  },
  EXCEPTION_DETECT_CONFIG: {
    ids: ["b044774446ae455da53529ac8ca0a679", "f7097e141fff4d8b91bae6f3d6fb2a4b"],
    content: exceptionDetectConfig,
  },
  ORV_APM: {
    ids: ["0aa597b19e384c888bef648de5ebc673", "349793d50b894342974b5c7b6168d4bd"],
    content: {},
  },
  MICRO_MODULE: {
    ids: ["c5addf2235b749c1b587e16dc746d350", "f69e65cf39bb4d90ac8b675debefd9e1"],
    content: { data: [] },
  },
  GENERAL_PROMPT: {
    ids: ["69a644e4cfcd458d92c6dcc4e6171d26", "db823c05ec3240ab98713065f5a46afc"],
    content: {},
  },
  /** The page modules that windows host, by name. */
  modules: {
    ids: ["f767ee006135484d961e398b5c575146", "37862f3ef4b94d84925ffda7759d2260"],
    content: {
      "grey-users": [],
      ...Object.fromEntries(
        moduleNames.map((name) => [
          name,
          {
            version: VERSION,
            greyVersion: `${VERSION}-grey`,
            greyUsers: [],
            versionPlaceholder: "{version}",
            envPlaceholder: "{env}",
            runtime: { type: "frame" },
            url: [moduleAddress(name, "{version}")],
          },
        ]),
      ),
    },
  },
  guides: { ids: ["339131", "4dc5245e510145c688f4771981e06c04"], content: { data: [] } },

  // what the engine is started with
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
      RapidLivePowerRange: { min: 0, max: 100 },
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
  imageEnhancement: {
    ids: ["4c775f9761ca44ea854f834fcadd0d75"],
    content: {
      enhance_func_display: false,
      enhance_func_enable: false,
      plugin_config: {},
      enhance_func_check_blacklist: [],
      live_record_time: 7200,
    },
  },
  pureStream: {
    ids: ["291879c445db4d8b934b19c8f8feea79"],
    content: {
      whiteListCpuOfPureFlow: [],
      encodeDroppedRateOfPureFlow: 0,
      checkRtcEncodeDroppedRateTime: 0,
    },
  },
  /** A power of 0: every machine may send 1080p, else a dialog opens at each start. */
  resolution1080: {
    ids: ["a5a1cdb7ccbe4d9f88a9d4c5897b9bd6"],
    content: { "1080pConfig": { cpuList: [], cpuPower: 0 }, "1080pNotJudgeCpuUids": [] },
  },
  performance: {
    ids: ["52db5ac1457247b59601c7fdd05bbcf3"],
    content: {
      openCollectPerformance: false,
      performanceControlSetting: {},
      detectMemoryAvailableExitLimit: 100,
      detectSwapMemoryAvailableExitLimit: 100,
      detectMemoryLimit: 500,
      oomAlertThreshold: 90,
      blackListDeviceidForHardwareCodec: [],
      whiteListUidForHardwareCodec: [],
      anchorLevelForHardwareCodec_V1: 99,
      anchorLevelGreaterOrEqualV4ForHardwareCodecConfig: {
        anchorLevel: { min: 99, max: 99 },
        cpuPower: { min: 0, max: 0 },
      },
      softwareSwitchHardwareCodecConfig: { cpuPower: { min: -1, max: -1 } },
      gpuListForHardwareCodec: [],
    },
  },
  terminalAi: {
    ids: ["c6f9c91b058d4ac69851c7e45643c5c1"],
    content: { anchorLevel: 0, versionBlackList: [] },
  },
  audioPlayout: {
    ids: ["6a1c3f433b80496bbbe4372b53058746", "f4f275a2156a47bb9f65f2ed6dd3705f"],
    content: {},
  },
  processExitTimeout: { ids: ["4b0a7ade99bf4e56a134d0513c9eb1da"], content: 5000 },
  videoSourceLimit: {
    ids: ["27ae4b23a47e4aa29aa5d9f2f12754dd"],
    content: { videoSourceExceedLimitTime: 10, videoSourceExceedLimitPercent: 0.5 },
  },

  // beauty and effects
  beauty: {
    ids: ["7f84c36862844b94ba31c991b82c461e", "204f1b49d4ec42fe93132c4c2ca18b81"],
    content: {
      whiteListUidOfSkin: [],
      whiteListCpuOfSkin: [],
      blackListCpuOfSkin: [],
      whiteListUidOfBlurAI: [],
      whiteListCpuOfBlurAI: [],
      commonBlurAlpha: { blackList: [], whiteList: [], gray: { start: 0, end: 99 } },
      whiteListCpuOfCommonBlur: [],
      whiteListUidOfForceBlurAI: [],
      whiteListUidOfForceBlurSkin: [],
      whiteListUidOfForceUniAlphaSkin: [],
      blackListUidOfDisableOpenCL: [],
      whiteListUidGanSkinMultipleFace: [],
      whiteListCpuOfGanSkinMultipleFace: [],
      whiteListUidOfBeautyBody: [],
      whiteListPyxoIpcCallback: [],
      ganSkinMaxFace: 3,
    },
  },
  /** What the camera editor offers: nothing until the engine has such filters. */
  beautyFilter: {
    ids: ["6b1d7c0e94f24a3f8d25a0c7e13b9f58", "e27a5f9083bc4d16b94c61d80fa7325e"],
    content: {
      configVersion: [
        {
          configName: "ZDVPyxoFilterConfig",
          version: "1",
          versionByUserId: [],
          versionByClientVersion: [],
        },
      ],
      ZDVPyxoFilterConfig: [{ version: "1" }],
    },
  },
  effects: {
    ids: ["fd0aebb15af34fd89a7d07673773a85b"],
    content: { whiteListUidOfEffect: [], whiteListCpuOfEffect: ["intel", "amd", "arm"] },
  },
  cameraEffects: {
    ids: ["46b5b9ae7eb84831ab023b0c3e05681c", "59e48b3d28ee479d9f59073c8fc9c000"],
    content: { live_effect: [] },
  },

  // what windows show
  gpuDrivers: { ids: ["08854b09913c4c82bfbc75c866efb3a2"], content: {} },
  pages: {
    ids: ["780d1942f7af43e384eb7feecae31820", "752db23338b447c78b8fa9316800d642"],
    content: { "commodity-list": { upgradeUrl: "", downgradeUrl: "" } },
  },
  notices: {
    ids: ["46af22fcb5284b3780eff72dc8aa1516"],
    content: { banners: [], dynamicResolutionTips: {} },
  },
  gifts: {
    ids: ["86446ce366954da0a203c0cdd4f3ee2e", "a8a3c24a317d47d39dbcbd4ce52bf4c6"],
    content: { giftEffectConfig: { giftQueueLength: 20, giftMaxValidTime: 60_000 } },
  },
} satisfies Record<string, { ids: string[]; content: unknown }>;

export type DocumentName = keyof typeof documents;
export const documentNames = Object.keys(documents) as DocumentName[];

const names = new Map(documentNames.flatMap((name) => documents[name].ids.map((id) => [id, name])));

/** The documents as they are served now. */
export class Documents {
  /** By name, or by id for those that the table lacks. */
  readonly #published: SavedState<Record<string, unknown>>;

  constructor(folder: string) {
    this.#published = new SavedState(folder, "documents", () => ({}));
  }

  read(name: DocumentName): unknown {
    return this.#published.value[name] ?? documents[name].content;
  }

  /** Nothing for an id that nobody has published. */
  byId(id: string): unknown {
    const name = names.get(id);
    return name ? this.read(name) : this.#published.value[id];
  }

  /** `undefined` brings back what the table holds. */
  publish(name: DocumentName | (string & {}), content: unknown): void {
    this.#published.change((published) => {
      if (content === undefined) delete published[name];
      else published[names.get(name) ?? name] = content;
    });
  }
}
