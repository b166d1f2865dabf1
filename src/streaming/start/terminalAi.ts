import { holdsId, holdsPartOf } from "#common/remoteLists.ts";
import { isSameString, textOf } from "#common/text.ts";
import { versionGreater, versionGte } from "#common/version.ts";

export interface AnalysedHost {
  userId: string;
  mainUserId: string;
  anchorLevel: string;
  version: string;
  cpu: string;
  /** The service merges his streams. */
  isMerged: boolean;
}

type Fields = Readonly<Record<string, unknown>>;

const flags = [
  "closeImageCheckV2",
  "blockWin7",
  "closeDuvaSeiSend",
  "closeDuvaSeiTimeStampSend",
  "isSeiUseLocalTime",
  "closeUpdateVgateServerTimestamp",
  "islrcEnable",
  "closelrcKeyFrameChange",
] as const;
const copied = [
  "memoryLimit",
  "qstgoodsLevelOneCatList",
  "orvAudioName",
  "orvAudioIntervalTimeSecond",
  "goodsSize",
  "qstgoodsDetectVerifyGoodsNum",
  "verifySupportType",
] as const;

/** What the engine recognises in this host's picture and sound by itself; nothing when it does not at all. */
export function terminalAiConfigOf(remote: Fields, host: AnalysedHost): Fields | undefined {
  const isAtLeast = (level: unknown) =>
    Boolean(level) && versionGte(host.anchorLevel, textOf(level));
  const { versionBlackList, minVersion } = remote;
  if (isAtLeast(remote["anchorLevel"])) return undefined;
  if (Array.isArray(versionBlackList) && versionBlackList.includes(host.version)) return undefined;
  if (minVersion && versionGreater(textOf(minVersion), host.version)) return undefined;

  const isOn = (name: string) => isSameString(remote[name], true);
  const isTop = holdsId(remote["topAnchors"], host.userId, host.mainUserId);
  const frequence = (remote["duvaTaskFrequence"] ?? {}) as Fields;
  const often = (name: string) => (Number(frequence[name]) > 0 ? frequence[name] : undefined);
  return {
    ...Object.fromEntries(flags.map((name) => [name, isOn(name)])),
    ...Object.fromEntries(copied.map((name) => [name, remote[name]])),
    duvaTaskFrequence: {
      enablePythonAI:
        !remote["topBasicPythonAI"] && !isTop && isSameString(frequence["enablePythonAI"], true),
      smartpoint_search: isAtLeast(remote["smartpointAnchorLevel"])
        ? undefined
        : often("smartpoint_search"),
      cro_keyframe: often("cro_keyframe"),
      voice_detection: often("voice_detection"),
      face_detection: often("face_detection"),
    },
    isSupportAlg: !holdsPartOf(remote["blackListCpuOfKRN"], host.cpu),
    closeSmartPoint: isTop || host.isMerged || isOn("closeSmartPoint"),
    isCpuSupportGoodsDetect: true,
    isAIAudioEnable: isOn("isAIAudioEnable") && !isTop,
  };
}
