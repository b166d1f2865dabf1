import { beautyDocument } from "#localservice/looks/beautyDocument.ts";
import { cameraEffects } from "#localservice/looks/cameraEffects.ts";
import { subject } from "#localservice/subject.ts";

/** By parts of their names, also of those that only pretend to be there. */
const EVERY_CPU = ["intel", "amd", "arm", "neoverse", "apple", "cpu", "processor"];

const cameraLooksSubject = subject({
  title: "Camera looks",
  documents: {
    /** What the camera editor offers. */
    beautyFilter: {
      ids: ["6b1d7c0e94f24a3f8d25a0c7e13b9f58", "e27a5f9083bc4d16b94c61d80fa7325e"],
      content: beautyDocument,
    },
    beauty: {
      ids: ["7f84c36862844b94ba31c991b82c461e", "204f1b49d4ec42fe93132c4c2ca18b81"],
      content: {
        whiteListUidOfSkin: [],
        whiteListCpuOfSkin: EVERY_CPU,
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
    effects: {
      ids: ["fd0aebb15af34fd89a7d07673773a85b"],
      content: { whiteListUidOfEffect: [], whiteListCpuOfEffect: EVERY_CPU },
    },
    cameraEffects: {
      ids: ["46b5b9ae7eb84831ab023b0c3e05681c", "59e48b3d28ee479d9f59073c8fc9c000"],
      content: { live_effect: cameraEffects },
    },
  },
  permissions: [
    "enableBeautyBody",
    "enableCustomMakeUp",
    "enableGreenMattingCamera",
    "enableMyTemplateConfig",
    "enableNewEffectMaterial",
  ],
});
export default cameraLooksSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    cameraLooks: typeof cameraLooksSubject;
  }
}
