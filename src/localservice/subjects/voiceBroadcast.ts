import { subject } from "#localservice/subject.ts";

const voiceBroadcastSubject = subject({
  title: "Voice broadcast",
  documents: {
    audioPlayout: {
      ids: ["6a1c3f433b80496bbbe4372b53058746", "f4f275a2156a47bb9f65f2ed6dd3705f"],
      content: {
        /** A text that has waited so many milliseconds is not spoken any more. */
        timeout: 10_000,
        interval: 1000,
        matchRule: ["http://", "https://", "www."],
        maxCacheLength: 3,
        /** Hosts above this level are not offered it. */
        maxAnchorLevel: 4,
      },
    },
  },
  permissions: ["enableAudioPlayout"],
});
export default voiceBroadcastSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    voiceBroadcast: typeof voiceBroadcastSubject;
  }
}
