/** `video_format` of a camera. 1xx packed RGB, 2xx planar YUV, 3xx packed YUV, 4xx compressed. */
export const VideoFormat = {
  Any: 0,
  Unknown: 1,
  ARGB: 100,
  XRGB: 101,
  RGB24: 102,
  I420: 200,
  NV12: 201,
  YV12: 202,
  Y800: 203,
  P010: 204,
  YVYU: 300,
  YUY2: 301,
  UYVY: 302,
  HDYC: 303,
  MJPEG: 400,
  H264: 401,
  HEVC: 402,
} as const;
export type VideoFormat = (typeof VideoFormat)[keyof typeof VideoFormat];
