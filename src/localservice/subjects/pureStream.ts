import { subject } from "#localservice/subject.ts";

const pureStreamSubject = subject({
  title: "Second stream without extras",
  documents: {
    pureStream: {
      ids: ["291879c445db4d8b934b19c8f8feea79"],
      content: {
        /** Parts of processors' names; an empty one is a part of all. */
        whiteListCpuOfPureFlow: [""],
        /** It stops when so many pictures a second are lost for so many seconds. */
        encodeDroppedRateOfPureFlow: 0.3,
        checkRtcEncodeDroppedRateTime: 10,
      },
    },
  },
  permissions: ["pureStreamV2Enabled"],
});
export default pureStreamSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    pureStream: typeof pureStreamSubject;
  }
}
