import { DiagnosisCategory, DiagnosisSolutionAction } from "#common/diagnosis.ts";

/** What holds for a check before a live where the service says nothing else. */
export const liveDiagnosisDefaults = {
  categoryNames: {
    [DiagnosisCategory.DEVICE]: "设备",
    [DiagnosisCategory.VIDEO]: "视频",
    [DiagnosisCategory.AUDIO]: "音频",
    [DiagnosisCategory.NETWORK]: "网络",
    [DiagnosisCategory.SOURCE]: "元素",
  },
  /** The program carries these out itself, the engine all others. */
  clientActions: [
    DiagnosisSolutionAction.SWITCH_LOW_POWER_MODE,
    DiagnosisSolutionAction.OPEN_CAMERA_SETTING,
    DiagnosisSolutionAction.OPEN_SOURCE_SETTING,
    DiagnosisSolutionAction.OPEN_VOL_CONTROL,
    DiagnosisSolutionAction.SET_MUTE,
    DiagnosisSolutionAction.SET_ORVAPM_SETTING,
    DiagnosisSolutionAction.OPEN_DRIVER_DOWNLOAD_PAGE,
    DiagnosisSolutionAction.OPEN_LINK,
  ] as readonly DiagnosisSolutionAction[],
  options: {
    /** In this order the categories are examined and listed. */
    detectOrders: [
      DiagnosisCategory.DEVICE,
      DiagnosisCategory.SOURCE,
      DiagnosisCategory.AUDIO,
      DiagnosisCategory.NETWORK,
      DiagnosisCategory.VIDEO,
    ] as readonly DiagnosisCategory[],
  },
};
