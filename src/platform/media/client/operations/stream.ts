import type { Resolution } from "#common/stream/resolution.ts";
import type { StopStreamReason } from "#common/stream/stopStreamReason.ts";
import type { VideoEncoderType } from "#common/stream/videoEncoderType.ts";
import { type Connection, type Outcome, settingsIn } from "#platform/media/client/nativeObject.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import { isOn, numberOf, textOf } from "#platform/media/programme/settingValues.ts";
import { describedSettings } from "#platform/media/programme/streamFormat.ts";

/** The push, the second stream without overlays, and recording. Their outcomes come as states. */
export function streamOperations({ mirror }: Connection) {
  let pushInfo: Settings = {};

  return {
    SetPushInfo(json: string) {
      pushInfo = settingsIn(json);
    },
    StartStream(json: string) {
      const { streamUrl, preferGpuEncode } = settingsIn(json);
      const address = textOf(streamUrl);
      const settings = { PreferGpuEncode: isOn(preferGpuEncode) };
      mirror.apply({ do: "setStream", settings });
      const delay = numberOf(pushInfo["stream_delay_s"], 0);
      mirror.tell("startPush", { ...(address !== "" && { address }), delay });
    },
    StopStream: (_: boolean, reason: StopStreamReason) => mirror.tell("stopPush", reason),
    CheckOnStreaming: (): Outcome => ({ ret: mirror.state.running.isPushing }),

    GetStreamSettings: () => ({
      StreamSettings: JSON.stringify(describedSettings(mirror.state.programme.stream)),
    }),
    SetStreamSettings: (json: string) =>
      mirror.apply({ do: "setStream", settings: settingsIn(json) }),
    /** Also while the stream runs. The encoder is always the one that there is. */
    MediaSwitch: (resolution: Resolution, _encoder: VideoEncoderType) =>
      mirror.apply({ do: "setStream", settings: { ResolutionType: resolution } }),

    /** From now on the second stream has a picture, which follows the viewers' one by itself. */
    BackRenderProcessInit: (_kind: number) =>
      mirror.apply({ do: "setPure", pure: { width: 720, height: 1280 } }),
    BackRenderProcessUninit: () => mirror.apply({ do: "setPure" }),
    StartPureStream(json: string): boolean {
      const address = textOf(settingsIn(json)["streamUrl"]);
      mirror.tell("startPure", address === "" ? {} : { address });
      return true;
    },
    StopPureStream: (_reason: string) => mirror.tell("stopPure"),

    GetRecordInfo: () => JSON.stringify(mirror.ask("recorder")),
    SetRecordInfo: (json: string) => mirror.ask("setRecorder", settingsIn(json)),
    StartRecord: () => mirror.tell("startRecording"),
    StopRecord: () => mirror.tell("stopRecording"),
  };
}
