/** What an image source reports. */
export const ImageCallbackEvent = {
  SourceLoadFailed: "SourceLoadFailed",
  ImageSourceNeedInitLinearAlpha: "ImageSourceNeedInitLinearAlpha",
  SourceStartRendering: "SourceStartRendering",
} as const;
export type ImageCallbackEvent = (typeof ImageCallbackEvent)[keyof typeof ImageCallbackEvent];
