/** How the beauty filter makes legs longer, in the order of the values of its property "LongLegType". */
export const LEG_WAYS = {
  SMART: "SmartLongLeg",
  MANUAL: "ManualLongLeg",
  SEGMENTS: "SegmentLongLeg",
} as const;

/** The strength of each way is the property of this name and the way's. */
export const LEG_WAY_PREFIX = "isOpenBeautyBody_LongLeg_";
/** Where legs begin that are made longer by hand, as a part of the picture's height. */
export const LEG_START = `${LEG_WAY_PREFIX}${LEG_WAYS.MANUAL}.start_factor`;
