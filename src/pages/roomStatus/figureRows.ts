/*
 * Turns the raw status of the engine into labelled rows with formatted values. firstFigures gives
 * the short summary and figureColumns the three detailed columns, both through the small
 * formatters at the top. Noise, speech and echo rows also spread in a level and a tip from their
 * judge functions. The functions are pure and hold no state.
 */
import type { Level } from "#renderer/ui/Verdict.tsx";
import type { RoomStatus } from "#windows/roomStatus.ts";

/** The engine's figures as the host reads them. */
export interface Figure {
  readonly label: string;
  readonly value: string;
  readonly unit?: string;
  readonly level?: Level;
  /** What the level means. */
  readonly tip?: string;
}

const MEGABYTE = 1_048_576;
/**
 * A missing value is written as zero, for example "0.0" with one digit.
 */
const fixed = (value: number | undefined, digits: number) => (value ?? 0).toFixed(digits);
/**
 * 1572864 bytes divided by 1048576 give "1.5 MB".
 */
const megabytes = (bytes: number | undefined) => `${fixed((bytes ?? 0) / MEGABYTE, 1)} MB`;
/**
 * The share is already in percent and is not multiplied: 12.5 becomes "12.50%".
 */
const percent = (share: number | undefined) => `${fixed(share, 2)}%`;

/**
 * 5 of 200 frames give "5 / 200 (2.5%)". A total of 0 is replaced by 1 in the division, so no
 * frames at all read 0.0% instead of NaN.
 */
function lost(frames = 0, total = 0): string {
  return `${frames} / ${total} (${((100 * frames) / (total || 1)).toFixed(1)}%)`;
}

/** What a host asks first. */
export const firstFigures = (status: RoomStatus): Figure[] => [
  { label: "帧率", value: fixed(status.fps, 1), unit: "fps" },
  { label: "码率", value: fixed(status.outputs[0]?.bitrate, 2), unit: "kb/s" },
  { label: "网络时延", value: fixed(status.netRtt, 0), unit: "ms" },
];

/** The computer, the picture with its sound, the frames. */
export function figureColumns(status: RoomStatus, isLive: boolean): Figure[][] {
  const { gpuUsage, outputs, processedNoiseLevelDB, processedSpeechLevelDB } = status;
  // Main or backup stream has a meaning only during a live; before it the value stays empty.
  const role = isLive ? (status.hotStreamIsMain ? "主路" : "备路") : "";
  // Two rows are conditional: GPU is left out when its usage is negative, and echo when no leak
  // was counted. Number around the render time drops trailing zeros, so "3.50" is shown as "3.5
  // ms".
  return [
    [
      { label: "系统 CPU", value: percent(status.cpuSystemUsage) },
      { label: "CPU", value: percent(status.cpuCurrentProcessUsage) },
      ...(gpuUsage >= 0 ? [{ label: "GPU", value: percent(gpuUsage) }] : []),
      { label: "可用内存空间", value: megabytes(status.memoryAvailable) },
      { label: "可用硬盘空间", value: megabytes(status.diskAvailable) },
    ],
    [
      { label: "当前流状态", value: role },
      {
        label: "噪声音量",
        value: `${fixed(processedNoiseLevelDB, 1)} dB`,
        ...noiseLevel(processedNoiseLevelDB),
      },
      {
        label: "整体音量",
        value: `${fixed(processedSpeechLevelDB, 1)} dB`,
        ...speechLevel(processedSpeechLevelDB),
      },
      { label: "清晰度指标PSNR", value: fixed(status.psnr, 1) },
      { label: "Orvessa直播内存使用", value: megabytes(status.memoryUsed) },
    ],
    [
      { label: "渲染帧平均时间", value: `${Number(fixed(status.averageRenderTime, 2))} ms` },
      { label: "网络丢弃的帧", value: lost(outputs[0]?.droppedFrames, outputs[0]?.totalFrames) },
      {
        label: "渲染延迟错过的帧",
        value: lost(status.renderDropedFrames, status.rendertotalFrames),
      },
      {
        label: "编码延迟错过的帧",
        value: lost(status.encodeDropedFrames, status.encoderTotalFrames),
      },
      ...(status.echoLeakCnt > 0
        ? [
            {
              label: "连麦回声",
              value: `${fixed(status.echoLeakCnt, 1)} 次`,
              ...echoLevel(status.echoLeakCnt),
            },
          ]
        : []),
    ],
  ];
}

/**
 * Required makes both fields mandatory, so a judge can't give a level without its tip.
 */
type Judged = Required<Pick<Figure, "level" | "tip">>;

/** The quietest that counts as measured, in dB. */
const SILENCE = -100;

/**
 * The upper bound belongs to the quieter band: -35 is ok, -34.9 and -25 are warn, -24.9 is danger.
 * Values below -100 match neither band and end as danger as well.
 */
export function noiseLevel(decibels: number): Judged {
  if (decibels >= SILENCE && decibels <= -35) return { level: "ok", tip: "当前噪声较小，请保持" };
  if (decibels > -35 && decibels <= -25)
    return { level: "warn", tip: "当前有些许噪声，请保持环境安静" };
  return { level: "danger", tip: "当前环境嘈杂，可适当提升降噪等级" };
}

/**
 * Unlike noise, the quiet band is the one that warns: -15 is warn, -14.9 to -3 is ok, and -2.9 is
 * danger. Below -100 the result is danger too.
 */
export function speechLevel(decibels: number): Judged {
  if (decibels >= SILENCE && decibels <= -15)
    return { level: "warn", tip: "当前音量较小，建议调大音量和增益" };
  if (decibels > -15 && decibels <= -3) return { level: "ok", tip: "当前音量正常，请保持" };
  return { level: "danger", tip: "当前音量较大，建议调小音量或增益" };
}

/**
 * The bound is inclusive: 30 is ok, 31 is danger.
 */
export const echoLevel = (leaks: number): Judged =>
  leaks <= 30
    ? { level: "ok", tip: "当前状态正常，请保持" }
    : { level: "danger", tip: "检测到当前有回声，建议带耳机" };
