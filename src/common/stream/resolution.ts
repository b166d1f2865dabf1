/** Size of the stream's picture as the stream settings name it. */
export const Resolution = {
  RESOLUTION_1080X1920: 0,
  RESOLUTION_720X1280: 1,
  RESOLUTION_360X640: 2,
  RESOLUTION_608X1080: 3,
  RESOLUTION_576X1024: 4,
  RESOLUTION_480X864: 5,
  RESOLUTION_4K: 6,
} as const;
export type Resolution = (typeof Resolution)[keyof typeof Resolution];
