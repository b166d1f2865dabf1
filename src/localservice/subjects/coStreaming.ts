import { subject } from "#localservice/subject.ts";

const coStreamingSubject = subject({
  title: "Calls between hosts",
  permissions: ["enableClientLinkmicStreamMix"],
});
export default coStreamingSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    coStreaming: typeof coStreamingSubject;
  }
}
