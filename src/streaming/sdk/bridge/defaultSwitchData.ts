/**
 * Encoder defaults by name, every value a text: part of what a start hands to its engine. Ours reads none of them;
 * it encodes by the stream's own settings.
 */

const resolutions = ["4k", "1080p", "720p", "360p"] as const;

/** By resolution, in the order above. */
const byResolution: Readonly<Record<string, readonly (string | undefined)[]>> = {
  ABitrate: ["64", "64", "64", "64"],
  BaseCX: ["3840", "1920", "1280", "1280"],
  BaseCY: ["2160", "1080", "720", "720"],
  ChannelSetup: [undefined, "Mono", "Mono", "Mono"],
  FPSInt: ["30", "20", "20", "20"],
  FPSType: ["3", "1", "1", "1"],
  "HEVC-VBitrate": [undefined, "2200", "1000", "600"],
  OutputCX: ["3840", "1920", "1280", "640"],
  OutputCY: ["2160", "1080", "720", "360"],
  SampleRate: ["44100", "44100", "44100", "44100"],
  VBitrate: ["2200", "2200", "1000", "500"],
};

const others = {
  QstGoodsLevelOneCatList: "16;30;",
  AllowRtpWhiteList: "1",
  BrAdaptCheckTime: "2",
  BrAdaptiveEnable: "0",
  ColorFormat: "NV12",
  ColorSpace: "709",
  DisableBCLayout: "1",
  LinkmicAecOut: "1",
  LinkmicBB_PK: "1",
  LinkmicBC: "1",
  Linkmic_CPU_BlackList: "i3-5020U;5405U;",
  Linkmic_CPU_WhiteList: "Xeon;i9;i7;i5;Ryzen;EPYC;",
  LiveHeight5G: "1080",
  LiveWidth5G: "1920",
  MaxBufferedPackets: "5",
  Mode: "Simple",
  Preset: "veryfast",
  RtpColorFormat: "I420",
  RtpSampleRate: "48000",
  SharpnessEnable: "1",
  StreamEncoder: "x264",
  UseAdvanced: "true",
  Version: "5.1",
  VideoDumpEnable: "0",
  bitrate: "1300",
  buffer_size: "2500",
  keyint_sec: "4",
  profile: "main",
  rate_control: "ABR",
  tune: "psnr",
  use_bufsize: "false",
  x264opts: "",
};

const perResolution = Object.entries(byResolution).flatMap(([name, values]) =>
  resolutions.map((resolution, index) => [`${name}-${resolution}`, values[index]]),
);

/** JSON text. */
export const DEFAULT_SWITCH_DATA_MAP = JSON.stringify({
  switchDataMap: { ...Object.fromEntries(perResolution), ...others },
});
