import { subject } from "#localservice/subject.ts";

/** The libraries that the service offers. */
const materialsSubject = subject({
  title: "Materials",
  open: () => ({
    answers: {
      listMaterialCategories: { categoryList: [] },
      listMaterials: { materialList: [] },
      listOrvpaiCategories: { model: [] },
      listOrvpaiMaterials: { model: [] },
      fetchMaterialCenterScenes: { data: [] },
    },
  }),
});
export default materialsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    materials: typeof materialsSubject;
  }
}
