import { subject } from "#localservice/subject.ts";

const everyVersion = { enable: true, minVersion: "1.0.0", maxVersion: "" };
const programs = { suggestionType: "programs", text: "关闭其他占用较高的程序" };
const quality = { suggestionType: "quality", text: "在直播设置中降低分辨率或帧率" };
const cable = { suggestionType: "cable", text: "使用有线网络，并暂停其他上传和下载" };

/** How troubles of a live are explained to its host; the numbers are those of `ExceptionTipType`. */
const exceptionDetectConfig = {
  beforeLiveDetect: [],
  duringLiveDetect: [
    {
      ...everyVersion,
      detectTipConfig: [
        { type: 5, title: "帧率过低", reviewType: "picture", reviewData: [programs, quality] },
        { type: 12, title: "网络异常", reviewType: "network", reviewData: [cable] },
        { type: 13, title: "CPU占用过高", reviewType: "machine", reviewData: [programs, quality] },
        { type: 15, title: "内存不足", reviewType: "machine", reviewData: [programs] },
      ],
    },
  ],
  afterLiveReview: [
    {
      ...everyVersion,
      reviewConfig: [
        { type: "picture", desc: "画面出现过卡顿", needMerge: true, mergeSeparator: "；" },
        { type: "network", desc: "推流网络出现过异常", needMerge: true, mergeSeparator: "；" },
        { type: "machine", desc: "电脑负载过高", needMerge: true, mergeSeparator: "；" },
      ],
    },
  ],
};

const diagnosisSubject = subject({
  title: "Diagnosis",
  documents: {
    EXCEPTION_DETECT_CONFIG: {
      ids: ["b044774446ae455da53529ac8ca0a679", "f7097e141fff4d8b91bae6f3d6fb2a4b"],
      content: exceptionDetectConfig,
    },
  },
  permissions: ["enableHotStreamExceptionAndDegrade", "LiveDiagnosis"],
});
export default diagnosisSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    diagnosis: typeof diagnosisSubject;
  }
}
