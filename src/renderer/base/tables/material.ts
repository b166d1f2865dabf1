/** Materials, their upload, and what is stored about them. */

export const MaterialKind = {
  image: "image",
  video: "video",
  template: "template",
  camera: "camera",
  localImage: "local_image",
  localVideo: "local_video",
} as const;
export type MaterialKind = (typeof MaterialKind)[keyof typeof MaterialKind];

/** Shapes of the regions that matting keeps. */
export const MatteRegionShape = { RECTANGLE: 0, CIRCLE: 1 } as const;
export type MatteRegionShape = (typeof MatteRegionShape)[keyof typeof MatteRegionShape];

/** Those regions are stored for a frame of this width; its height follows the output. */
export const PREVIEW_REFERENCE_WIDTH = 213;

export const UploadErrorCode = {
  UNKNOWN: 1,
  EXPIRED: 2,
  INVALID_OPTION: 3,
  INVALID_CLIENT: 4,
  INVALID_PUT: 5,
} as const;
export type UploadErrorCode = (typeof UploadErrorCode)[keyof typeof UploadErrorCode];

export const UploadTarget = {
  /** Lyrics. */
  PC_LRC: "PC_LRC-ANTI-PIRACY",
  /** Every other file of the program. */
  PC_OVLIVESTUDIO: "PC_OVLIVESTUDIO",
} as const;
export type UploadTarget = (typeof UploadTarget)[keyof typeof UploadTarget];
