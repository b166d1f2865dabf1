/** At which step a picture is taken out of the way from the camera to the viewers. */
export const VideoFrameStage = {
  VIDEO_CAPTURE: 3,
  VIDEO_PREPROCESSED: 4,
  VIDEO_BEFORE_SEND: 5,
} as const;
export type VideoFrameStage = (typeof VideoFrameStage)[keyof typeof VideoFrameStage];
