/**
 * What beauty begins with: a tired face looks awake, and still like itself. By the settings of the beauty
 * filter, from 0 to 1.
 */
export const beautyTemplate = {
  BaseBeauty: {
    blurAlpha: 0.45,
    uniAlpha: 0.28,
    resolution: 0.25,
  },
  FaceShape: {
    pouch: 0.6,
    nasolabialFolds: 0.4,
    brightEyes: 0.4,
    whitenTeeth: 0.3,
    ThinFace: 0.2,
    BigEye: 0.15,
  },
};

/** As the service's function list holds it. */
export const beautyTemplateText = JSON.stringify({
  data: { functionConfig: { functionList: [{ config: { BeautyParams: beautyTemplate } }] } },
});
