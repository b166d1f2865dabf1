/** What a copied scene shares with the first. */
export const SceneDuplicateType = {
  OVLIVE_SCENE_DUP_REFS: 0,
  OVLIVE_SCENE_DUP_COPY: 1,
  OVLIVE_SCENE_DUP_PRIVATE_REFS: 2,
  OVLIVE_SCENE_DUP_PRIVATE_COPY: 3,
} as const;
export type SceneDuplicateType = (typeof SceneDuplicateType)[keyof typeof SceneDuplicateType];
