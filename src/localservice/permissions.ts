import { SavedState } from "#localservice/savedState.ts";

/** Rights and switches that hosts have from the start. All others are off until the control page gives them. */
const given = [
  // features of the workbench
  "directorModeOptionsVisible",
  "enableAudioPlayout",
  "enableBeautyBody",
  "enableClientLinkmicStreamMix",
  "enableCustomMakeUp",
  "enableCustomerService",
  "enableGreenMattingCamera",
  "enableIconFluctuation_V5",
  "enableLiveEdit_V2",
  "enableMyTemplateConfig",
  "enableNewCommodityListV2",
  "enableNewEffectMaterial",
  "enablePlayFaceGiftEffects",
  "enablePlayGiftEffects",
  "enableSourceWarnTips_V1",
  "enableVideoSlide",
  "enableVideoSlideRecord",
  "LiveDiagnosis",
  // the picture
  "1080p",
  "dynamic1080p",
  "hasVideoSourceExceedLimit",
  "zdvLiveGameEnable60fps",
  // how the program looks after itself
  "doSceneSourceReport",
  "enableExitServer",
  "enableGetGpuInfo",
  "enableHotStreamExceptionAndDegrade",
  "enableRetryRequest",
  "enableSaveCacheFilePeriodically",
  "enableSupportUploadLog",
  "openPerformanceDetect",
];

export class Permissions {
  readonly #changed: SavedState<Record<string, boolean>>;

  constructor(folder: string) {
    this.#changed = new SavedState(folder, "permissions", () => ({}));
  }

  get all(): Record<string, boolean> {
    return { ...Object.fromEntries(given.map((name) => [name, true])), ...this.#changed.value };
  }

  has(name: string): boolean {
    return this.all[name] ?? false;
  }

  set(name: string, on: boolean): void {
    this.#changed.change((changed) => {
      changed[name] = on;
    });
  }
}
