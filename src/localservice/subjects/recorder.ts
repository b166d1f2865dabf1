import { subject } from "#localservice/subject.ts";

const recorderSubject = subject({
  title: "Recorder",
  documents: {
    imageEnhancement: {
      ids: ["4c775f9761ca44ea854f834fcadd0d75"],
      content: {
        enhance_func_display: false,
        enhance_func_enable: false,
        plugin_config: {},
        enhance_func_check_blacklist: [],
        /** Minutes. */
        live_record_time: 10,
      },
    },
  },
});
export default recorderSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    recorder: typeof recorderSubject;
  }
}
