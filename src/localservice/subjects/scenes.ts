import { subject } from "#localservice/subject.ts";

const scenesSubject = subject({
  title: "Scenes and sources",
  permissions: [
    "directorModeOptionsVisible",
    "doSceneSourceReport",
    "enableSourceWarnTips_V1",
    "enableVideoSlide",
    "enableVideoSlideRecord",
  ],
});
export default scenesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    scenes: typeof scenesSubject;
  }
}
