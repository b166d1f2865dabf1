import { expect, test } from "vitest";

import { beautyConfigOf, beautyDefaultsOf } from "#streaming/start/beautyConfig.ts";
import { terminalAiConfigOf } from "#streaming/start/terminalAi.ts";

const host = { userId: "1042", cpu: "Intel Core i7", isPre: false, hasChosenBlur: true };

test("beauty features come by user or processor, and a refusal wins", () => {
  const lists = {
    whiteListCpuOfSkin: ["CORE I7"],
    whiteListUidOfBlurAI: [1042],
    commonBlurAlpha: { gray: { start: 40, end: 49 } },
    whiteListCpuOfCommonBlur: ["intel"],
  };
  expect(beautyConfigOf(lists, { ...host, hasCustomMakeUp: true })).toMatchObject({
    isEnableSkinUniAlpha: true,
    isEnableAIBlurAlphaByUid: true,
    commonBlurAlphaType: 2,
  });
  const refused = {
    ...lists,
    blackListCpuOfSkin: ["i7"],
    commonBlurAlpha: { blackList: ["1042"] },
  };
  const config = beautyConfigOf(refused, { ...host, hasCustomMakeUp: false });
  expect(config).toMatchObject({ isEnableSkinUniAlpha: false, commonBlurAlphaType: 1 });
  expect(config).toMatchObject({ LipstickFactor: 0.7 }); // the program's own make-up
});

test("a new camera's beauty is that of the service's template", () => {
  const BeautyParams = {
    FaceShape: { ThinFace: "0.3" },
    BaseBeauty: { skin: { uniAlpha: 0.5 } },
    BodyShape: { legs: "none" },
    GreenScreenParams: { similarity: 1 },
  };
  const functionList = [{ config: { BeautyParams } }];
  const template = JSON.stringify({ data: { functionConfig: { functionList } } });
  expect(beautyDefaultsOf(template)).toEqual({
    beauty: { meiyanShape: { ThinFace: 0.3, uniAlpha: 0.5 }, meitiShape: {} },
    green: { similarity: 1 },
  });
  expect(beautyDefaultsOf("{}")).toEqual({ beauty: {}, green: {} });
});

const analysed = {
  userId: "1",
  mainUserId: "2",
  anchorLevel: "3",
  version: "7.21.2",
  cpu: "Intel",
  isMerged: false,
};

test.each([
  ["from a level on", { anchorLevel: 3 }],
  ["in this version", { versionBlackList: ["7.21.2"] }],
  ["before a version", { minVersion: "7.30.0" }],
])("nothing is recognised %s", (_, remote) => {
  expect(terminalAiConfigOf(remote, analysed)).toBeUndefined();
});

test("the service's top hosts are spared what costs time", () => {
  const remote = {
    topAnchors: [2],
    isAIAudioEnable: "true",
    duvaTaskFrequence: { face_detection: 5 },
  };
  expect(terminalAiConfigOf(remote, analysed)).toMatchObject({
    closeSmartPoint: true,
    isAIAudioEnable: false,
    duvaTaskFrequence: { enablePythonAI: false, face_detection: 5 },
  });
  expect(terminalAiConfigOf({ ...remote, topAnchors: [] }, analysed)).toMatchObject({
    closeSmartPoint: false,
    isAIAudioEnable: true,
  });
});
