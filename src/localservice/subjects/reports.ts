import { subject } from "#localservice/subject.ts";

/** What the program only tells the service: it stands in the log of calls, and nothing comes of it here. */
export default subject({
  title: "Reports",
  open: () => ({
    answers: {
      // of the host's stream
      updatePushFeature: {},
      reportSupportMultiLink: {},
      reportHotStreamDegradeResult: {},
      switchToNormalMixedLive: {}, // none is mixed
      reportCamera: {},
      reportAudioSettings: {},
      uploadWatermark: {},

      // of what he shows
      reportLiveClientInfo: {},
      reportVideoPlayChange: {},
      reportItemNoBeauty: {},
      sendTimemovingPics: {},

      // of what he does
      reportTaskTiming: {},
      reportPkScore: {},
      replySecurityCheck: {},
      remindErrorCorrection: {},
      reportErrorCorrectionResult: {},
      reportLogUpload: {},
    },
  }),
});
