/** A face in a few lines; the part that an item changes is drawn strong. */
const FACE =
  "M12 20c0 10 5 20 12 20s12-10 12-20c0-16-24-16-24 0zM18.500 22.500h2M27.500 22.500h2M21 33.500c2 1.300 4 1.300 6 0";
const BODY =
  "M24 5a4 4 0 0 1 0 8a4 4 0 0 1 0-8zM18 17c3-2 9-2 12 0l-1.500 12H19.500zM20 29l-1 14M28 29l1 14M17.500 18l-3 11M30.500 18l3 11";

const faceMarks: Readonly<Record<string, string>> = {
  uniAlpha: "M38 8v6M35 11h6M9 34v4M7 36h4",
  blurAlpha: "M16 27c1 2 3 3 5 2M27 29c2 1 4 0 5-2",
  resolution: "M8 14V8h6M34 8h6v6M8 34v6h6M34 40h6v-6",
  ThinFace: "M11 24c1 7 4 12 8 15M37 24c-1 7-4 12-8 15",
  LongFace: "M12 20c0 10 5 20 12 20s12-10 12-20c0-16-24-16-24 0z",
  CutFace: "M12 17v10M36 17v10",
  CutCheek: "M12 21c0 4 1 7 2 9M36 21c0 4-1 7-2 9",
  ThinMandible: "M14 30c1 3 3 6 5 8M34 30c-1 3-3 6-5 8",
  HigherJaw: "M19 38c3 3 7 3 10 0",
  VFace: "M14 29l10 12 10-12",
  Calvaria: "M15 10c4-5 14-5 18 0",
  ForeHead: "M17 15c4-2 10-2 14 0",
  Philtrum: "M24 28.500v3",
  BigEye:
    "M16.500 22.500c1.500-3 4.500-3 6 0c-1.500 3-4.500 3-6 0zM25.500 22.500c1.500-3 4.500-3 6 0c-1.500 3-4.500 3-6 0z",
  Canthus:
    "M21 22.500h6M21 22.500l1.500-1.500M21 22.500l1.500 1.500M27 22.500l-1.500-1.500M27 22.500l-1.500 1.500",
  EyeHeight: "M19.500 19v7M28.500 19v7",
  LowEyelid: "M17 24c1.500 2 4 2 5.500 0M25.500 24c1.500 2 4 2 5.500 0",
  Pupil: "M19.500 22.400h.1M28.500 22.400h.1",
  InnerCanthus: "M22 22.500h.8M25.200 22.500h.8",
  OuterCanthus: "M17.500 22.500l-1.500-1M30.500 22.500l1.500-1",
  pouch: "M17 26c1.500 1.500 4 1.500 5.500 0M25.500 26c1.500 1.500 4 1.500 5.500 0",
  brightEyes: "M17.500 22.500h4M26.500 22.500h4M19.500 18v1M28.500 18v1",
  EyeBrowHeight: "M17 18.500c1.500-1.500 4-1.500 5.500-.5M25.500 18c1.500-1 4-1 5.500.5",
  EyeBrowThick: "M17 18.500h5.500M25.500 18.500H31",
  ThinNose: "M22.500 20l-1 8M25.500 20l1 8",
  LongNose: "M24 20v9",
  Nosewing: "M21 28.500h.5M26.500 28.500h.5",
  NoseBridge: "M24 21v5",
  Nasal: "M24 19v2.500",
  NoseAll: "M23 20l-2 8.500h6L25 20",
  NoseTip: "M24 28h.1",
  nasolabialFolds: "M20.500 29l-2 4M27.500 29l2 4",
  MouthSize: "M20 33.500h8",
  Lip: "M20.500 33.500c2 2.500 5 2.500 7 0M20.500 33c2-1.500 5-1.500 7 0",
  SmileMouth: "M19.500 32c2.500 3 6.500 3 9 0",
  whitenTeeth: "M21 33h6v1.500h-6z",
};

const bodyMarks: Readonly<Record<string, string>> = {
  OneStepBeauty: "M38 8v6M35 11h6M10 34v4M8 36h4",
  SmallHead: "M24 5a4 4 0 0 1 0 8a4 4 0 0 1 0-8z",
  LongLeg: "M20 29l-1 14M28 29l1 14",
  ThinBody: "M18 17l1.500 12M30 17l-1.500 12",
  ThinWaist: "M18.500 24l2.500 1.500M29.500 24L27 25.500",
  SmartLongLeg: "M20 29l-1 14M28 29l1 14",
  ManualLongLeg: "M12 30h24M36 28v4",
  SegmentLongLeg: "M12 26h24M12 33h24M12 40h24",
};

/** The picture of an item of the beauty editor; nothing for one that it does not have. */
export function beautyIcon(name: string, isChosen: boolean): string | undefined {
  const [outline, mark] = name in faceMarks ? [FACE, faceMarks[name]] : [BODY, bodyMarks[name]];
  if (!mark) return undefined;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48" width="112" height="112" fill="none" stroke-linecap="round" stroke-linejoin="round"><path d="${outline}" stroke="#968f89" stroke-width="1.600"/><path d="${mark}" stroke="${isChosen ? "#9ed2d8" : "#d5d0ca"}" stroke-width="3"/></svg>`;
}
