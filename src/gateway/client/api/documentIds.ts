/**
 * Configuration documents by the name of their reader: one id for both environments, or one for pre
 * and one for online.
 */
export const configDocuments = {
  fetchEffectConfig: "fd0aebb15af34fd89a7d07673773a85b",
  fetchBeautyConfig: ["7f84c36862844b94ba31c991b82c461e", "204f1b49d4ec42fe93132c4c2ca18b81"],
  fetchBeautyFilterConfig: ["6b1d7c0e94f24a3f8d25a0c7e13b9f58", "e27a5f9083bc4d16b94c61d80fa7325e"],
  fetchGpuDriverConfig: "08854b09913c4c82bfbc75c866efb3a2",
  fetchPureFlowConfig: "291879c445db4d8b934b19c8f8feea79",
  fetchVideoSourceLimitConfig: "27ae4b23a47e4aa29aa5d9f2f12754dd",
  fetchCommodityListConfig: [
    "780d1942f7af43e384eb7feecae31820",
    "752db23338b447c78b8fa9316800d642",
  ],
  fetchCameraEffectConfig: ["46b5b9ae7eb84831ab023b0c3e05681c", "59e48b3d28ee479d9f59073c8fc9c000"],
  fetchTerminalAiConfig: "c6f9c91b058d4ac69851c7e45643c5c1",
  fetch1080pConfig: "a5a1cdb7ccbe4d9f88a9d4c5897b9bd6",
  fetchStreamSdkConfig: "4c775f9761ca44ea854f834fcadd0d75",
  fetchStartupConfig: "f94dfd3db43241629b018b128c321324",
  fetchProcessExitTimeout: "4b0a7ade99bf4e56a134d0513c9eb1da",
  fetchNodeSdkConfig: "3fe1e1d11f9b4f88bb13524ff4485f16",
  fetchEngineLaunchConfig: ["ffd00ad7fee741c99a8d8bd26ef9d38a", "9505f725c4c74dadb15ea4376a7cd94d"],
  fetchAudioPlayoutConfig: ["6a1c3f433b80496bbbe4372b53058746", "f4f275a2156a47bb9f65f2ed6dd3705f"],
  fetchNoticeConfig: "46af22fcb5284b3780eff72dc8aa1516",
  fetchPerformanceConfig: "52db5ac1457247b59601c7fdd05bbcf3",
} as const satisfies Record<string, DocumentId>;

export const giftDocument = [
  "86446ce366954da0a203c0cdd4f3ee2e",
  "a8a3c24a317d47d39dbcbd4ce52bf4c6",
] as const satisfies DocumentId;

export const multiPkDocument = [
  "348966",
  "83b383a2f7ff47058269795fca479958",
] as const satisfies DocumentId;

export type DocumentId = string | readonly [pre: string, online: string];
