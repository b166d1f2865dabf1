import { subject } from "#localservice/subject.ts";

const pureStreamSubject = subject({
  title: "Second stream without extras",
  documents: {
    pureStream: {
      ids: ["291879c445db4d8b934b19c8f8feea79"],
      content: {
        whiteListCpuOfPureFlow: [],
        encodeDroppedRateOfPureFlow: 0,
        checkRtcEncodeDroppedRateTime: 0,
      },
    },
  },
});
export default pureStreamSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    pureStream: typeof pureStreamSubject;
  }
}
