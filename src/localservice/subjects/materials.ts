import { settings } from "#common/config/settings.ts";
import {
  SOUND_LIBRARY,
  soundCategories,
  soundRecipes,
  soundsOf,
} from "#localservice/ambientSounds.ts";
import { madeMedia } from "#localservice/sites/madeMedia.ts";
import { subject } from "#localservice/subject.ts";

/** The libraries that the service offers. */
const materialsSubject = subject({
  title: "Materials",
  open: ({ folder }) => ({
    answers: {
      listMaterialCategories: ({ materialGroupId }) => ({
        categoryList: materialGroupId === SOUND_LIBRARY ? soundCategories : [],
      }),
      listMaterials: ({ materialGroupId, materialCategoryId }) => ({
        materialList: materialGroupId === SOUND_LIBRARY ? soundsOf(materialCategoryId) : [],
      }),
      listOrvpaiCategories: { model: [] },
      listOrvpaiMaterials: { model: [] },
      fetchMaterialCenterScenes: { data: [] },
    },
    sites: [[settings.contentAddress, madeMedia(folder, "sounds", soundRecipes)]],
  }),
});
export default materialsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    materials: typeof materialsSubject;
  }
}
