/** Level meters that the engine draws into a page. */
export const NativeRenderKind = {
  OVLIVE_NR_VOLUME_CONTROL: 0,
  OVLIVE_NR_VOLUME_ICON: 1,
} as const;
export type NativeRenderKind = (typeof NativeRenderKind)[keyof typeof NativeRenderKind];
