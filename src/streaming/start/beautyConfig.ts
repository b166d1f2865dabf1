/*
 * Turns the service's remote lists and what is known of a host into the settings of the engine's
 * beauty filters. `beautyConfigOf` looks up the user's id and the processor in the named lists and
 * joins the answers to switches. `beautyDefaultsOf` is independent of it: it reads the service's
 * template and gives the starting values for a new camera, with `numbersIn` making flat tables of
 * numbers from the nested groups. Nothing is stored between calls.
 */
import { buildMakeupDefaults } from "#common/looks.ts";
import { holdsId, holdsPartOf, isWithin, type Range } from "#common/remoteLists.ts";
import { isSameString, textOf } from "#common/text.ts";

/** Which beauty features a host gets, by the service's lists of users and processors. Pure. */

/** The service's document; the lists are read by their names in it. */
export type BeautyLists = Readonly<Record<string, unknown>>;

export interface BeautyHost {
  userId: string;
  cpu: string;
  hasCustomMakeUp: boolean;
  /** He has once chosen how skin is smoothed. */
  hasChosenBlur: boolean;
  isPre: boolean;
}

interface CommonBlur {
  blackList?: unknown;
  whiteList?: unknown;
  /** By the last two figures of the user's id. */
  gray?: { start: number; end: number };
}

/** What the engine's beauty filters are set up by. */
export function beautyConfigOf(lists: BeautyLists, host: BeautyHost): Record<string, unknown> {
  // User lists are searched for the id with `holdsId`, processor lists with `holdsPartOf`, as a
  // processor is matched by part of its name.
  const user = (list: string) => holdsId(lists[list], host.userId);
  const cpu = (list: string) => holdsPartOf(lists[list], host.cpu);
  const isSet = (name: string) => isSameString(lists[name], true);

  // Either white list is enough, but a blacklisted processor overrules both, even for a user who
  // is listed by id.
  const hasSkin =
    (user("whiteListUidOfSkin") || cpu("whiteListCpuOfSkin")) && !cpu("blackListCpuOfSkin");
  const blur = (lists["commonBlurAlpha"] ?? {}) as CommonBlur;
  // The document says start and end where `isWithin` takes min and max; without a gray range it
  // gets undefined.
  const gray: Range | undefined = blur.gray && { min: blur.gray.start, max: blur.gray.end };
  const isBlurRefused = holdsId(blur.blackList, host.userId);
  const isBlurGiven = holdsId(blur.whiteList, host.userId);
  // The user needs the white list or the gray range, must not be on the black list, and in either
  // case needs a listed processor. The gray range looks at the last two figures of the id: "1007"
  // gives "07" and so 7, which lies within 5 to 10.
  const hasCommonBlur =
    !isBlurRefused &&
    (isBlurGiven || isWithin(gray, Number(host.userId.slice(-2)))) &&
    cpu("whiteListCpuOfCommonBlur");

  // Fields that end in `ByUid` tell what the user's id alone decides, without the processor: a
  // user on the skin list with a refused processor has `isEnableSkinAlphaByUid` true and
  // `isEnableSkinUniAlpha` false. The makeup defaults are spread near the end, so for a host
  // without custom makeup they replace fields above of the same name; `is_pre` comes after them
  // and stands.
  return {
    isEnableSkinUniAlpha: hasSkin,
    isEnableSkinBlurAlpha: hasSkin,
    isEnableAIBlurAlpha: user("whiteListUidOfBlurAI") || cpu("whiteListCpuOfBlurAI"),
    isAIBlurAlphaInit: !user("whiteListUidOfForceBlurAI") && host.hasChosenBlur,
    isForceSkinBlurAlpha: user("whiteListUidOfForceBlurSkin"),
    isForceSkinUniAlpha: user("whiteListUidOfForceUniAlphaSkin"),
    isInitSettings: true,
    pyxoConfig: JSON.stringify(lists["pyxoConfig"]),
    vizmoConfig: JSON.stringify(lists["vizmoConfig"]),
    commonBlurAlphaType: hasCommonBlur ? 2 : 1,
    vizmoEnabelYQ: isSet("vizmoEnabelYQ"),
    vizmoEnableOpencl: isSet("vizmoEnableOpencl"),
    whiteListGpuOfCuda: lists["whiteListGpuOfCuda"],
    blackListGpuOfOpenGL: lists["blackListGpuOfOpenGL"],
    blackListGpuOfOpenCL: lists["blackListGpuOfOpenCL"],
    isBlackListGpuOfOpenCL: false,
    isBlackLocalGpuOfOpenCL: false,
    isBlackListUidOfDisableOpenCL: user("blackListUidOfDisableOpenCL"),
    isEnableBeautyShape: true,
    isOpenBeautyShape: true,
    isEnableMakeUp: true,
    isEnableBrightEnhance: false,
    isEnableBrightEnhanceByUid: user("whiteListUidOfBeautyBody"),
    isEnableCustomMakeUp: host.hasCustomMakeUp,
    pyxoSnapShotCount: 0,
    pyxoSnapShotTaskInfo: "",
    uploadFrame: 0,
    isEnableThinFaceMaterial: isSet("isEnableThinFaceMaterial"),
    ganSkinMaxFace: Number(lists["ganSkinMaxFace"]),
    isEnableGanSkinMultipleFace:
      user("whiteListUidGanSkinMultipleFace") || cpu("whiteListCpuOfGanSkinMultipleFace"),
    isEnablePyxoAlone: true,
    blackListCpuOfPyxoAlone: lists["blackListCpuOfPyxoAlone"],
    blackListGpuOfPyxoAlone: lists["blackListGpuOfPyxoAlone"],
    isEnableSkinAlphaByUid: user("whiteListUidOfSkin"),
    isEnableAIBlurAlphaByUid: user("whiteListUidOfBlurAI"),
    isEnableBeautyBodyByUid: user("whiteListUidOfBeautyBody"),
    isEnableGanSkinMultipleFaceByUid: user("whiteListUidGanSkinMultipleFace"),
    isEnableCommonBlurAlphaByUid: !isBlurRefused && isBlurGiven,
    enable_pyxo_ipc_callback: isSet("enablePyxoIpcCallback") || user("whiteListPyxoIpcCallback"),
    ...(!host.hasCustomMakeUp && buildMakeupDefaults()),
    is_pre: host.isPre,
  };
}

/** Groups of the service's beauty template. */
export const BeautyParamGroup = {
  FACE_SHAPE: "FaceShape",
  BASE_BEAUTY: "BaseBeauty",
  BODY_SHAPE: "BodyShape",
  IMAGE_QUALITY_PARAMS: "ImageQualityParams",
  GREEN: "GreenScreenParams",
} as const;

interface BeautyDefaults {
  /** By the filter's property. */
  meiyanShape?: Record<string, number>;
  meitiShape?: Record<string, number>;
}

type Params = Readonly<Record<string, unknown>>;

/** What a new camera's beauty filter and green screen start with. Fails on a text that is no JSON. */
export function beautyDefaultsOf(template: string): { beauty: BeautyDefaults; green: object } {
  const { data } = JSON.parse(template) as {
    data?: { functionConfig?: { functionList?: { config?: { BeautyParams?: Params } }[] } };
  };
  // Looks at the first entry of the function list only. If any step on the way is absent, the
  // result is two empty objects and not an error.
  const params = data?.functionConfig?.functionList?.[0]?.config?.BeautyParams;
  if (!params) return { beauty: {}, green: {} };
  const { FACE_SHAPE, BASE_BEAUTY, BODY_SHAPE, GREEN } = BeautyParamGroup;
  // A name that is in both face and base groups takes its value from the base group, which is
  // spread later. The green-screen group is passed on as it came, without the filtering for
  // numbers.
  return {
    beauty: {
      meiyanShape: { ...numbersIn(params[FACE_SHAPE]), ...numbersIn(params[BASE_BEAUTY]) },
      meitiShape: numbersIn(params[BODY_SHAPE]),
    },
    green: (params[GREEN] as object | undefined) ?? {},
  };
}

/**
 * Nested groups are flattened and their own names dropped: { Slim: "0.5", Eye: { Big: "1", Note:
 * "x" } } becomes { Slim: 0.5, Big: 1 }. What does not parse as a number is left out, and an
 * absent group gives an empty table.
 */
function numbersIn(group: unknown): Record<string, number> {
  const entries = Object.entries((group ?? {}) as Params).flatMap(([name, value]) => {
    // null is an object to `typeof` too; the call then falls back to an empty group and adds
    // nothing.
    if (typeof value === "object") return Object.entries(numbersIn(value));
    const number = Number.parseFloat(textOf(value));
    return Number.isNaN(number) ? [] : [[name, number] as const];
  });
  // When a name occurs twice after flattening, the later value wins.
  return Object.fromEntries(entries);
}
