import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { RtcEventType, type StopStreamReason, type VideoEncoderType } from "#common/stream.ts";
import type { Resolution } from "#common/streamSettings.ts";
import { type Connection, type Outcome, settingsIn } from "#platform/media/client/nativeObject.ts";
import type { Cover, Settings } from "#platform/media/programme/programme.ts";
import { isOn, numberOf, textSetting } from "#platform/media/programme/settingValues.ts";
import { describedSettings } from "#platform/media/programme/streamFormat.ts";

/** The push, the second stream without overlays, and recording. Their outcomes come as states. */
export function streamOperations({ mirror, callbacks }: Connection) {
  let pushInfo: Settings = {};
  /** The service's clock minus this machine's, in milliseconds. */
  let clockGap = 0;

  return {
    SetPushInfo(json: string) {
      pushInfo = settingsIn(json);
    },
    SetServerLocalTimeMsGap(gap: number) {
      clockGap = gap;
    },
    /** The host wants viewers to see him. Completes with the number of his word. */
    GoOnAir: (live: string): Promise<number> => mirror.request("goOnAir", live),
    /** He has said, or taken back, that his live is to end. */
    EndLive: (isWanted: boolean) => mirror.tell("endLive", isWanted),
    StartStream(json: string) {
      const { streamUrl, preferGpuEncode, word, isNew } = settingsIn(json);
      const address = textSetting(streamUrl);
      const settings = { PreferGpuEncode: isOn(preferGpuEncode) };
      mirror.apply({ do: "setStream", settings });
      const delay = numberOf(pushInfo["stream_delay_s"], 0);
      const every = numberOf(pushInfo["sei_timestamp_send_interval"], 0);
      const stamps = { every, gap: clockGap };
      const channel_id = textSetting(pushInfo["liveId"]);
      const info = {
        event: RtcEventType.OVLIVE_CHANNELID_UPDATE_EVENT,
        data: JSON.stringify({ channel_id, feed_id: channel_id }),
      };
      callbacks.deliver({ type: NativeCallbackType.RTC_EVENT, owner: "", info });
      mirror.tell("startPush", {
        word: numberOf(word, 0),
        ...(address !== "" && { address }),
        delay,
        stamps,
        isNew: isOn(isNew),
      });
    },
    /** The running stream; without an address it is only connected anew. */
    MoveStream: (word: number, address: string | undefined, anyway: boolean) =>
      mirror.tell("movePush", { word, ...(address && { address }), anyway }),
    StopStream: (_: boolean, reason: StopStreamReason) => mirror.tell("stopPush", reason),
    CheckOnStreaming: (): Outcome => ({ ret: mirror.state.running.isPushing }),

    GetStreamSettings: () => ({
      StreamSettings: JSON.stringify(describedSettings(mirror.state.programme.stream)),
    }),
    /** While the stream runs its size stays what it is: viewers' players cannot follow another. */
    SetStreamSettings(json: string) {
      const { ResolutionType, IsLandscape, ...others } = settingsIn(json);
      const size = {
        ...(ResolutionType !== undefined && { ResolutionType }),
        ...(IsLandscape !== undefined && { IsLandscape }),
      };
      const { isPushing } = mirror.state.running;
      mirror.apply({ do: "setStream", settings: { ...others, ...(!isPushing && size) } });
    },
    /** Also while the stream runs. The encoder is always the one that there is. */
    MediaSwitch: (resolution: Resolution, _encoder: VideoEncoderType) =>
      mirror.apply({ do: "setStream", settings: { ResolutionType: resolution } }),

    /** From now on the second stream has a picture, which follows the viewers' one by itself. */
    BackRenderProcessInit: (_kind: number) =>
      mirror.apply({ do: "setPure", pure: { width: 720, height: 1280 } }),
    BackRenderProcessUninit: () => mirror.apply({ do: "setPure" }),
    StartPureStream(json: string): boolean {
      const address = textSetting(settingsIn(json)["streamUrl"]);
      mirror.tell("startPure", address === "" ? {} : { address });
      return true;
    },
    StopPureStream: (_reason: string) => mirror.tell("stopPure"),

    /** What viewers, recordings and other hosts get instead of the programme; without one they get it again. */
    CoverProgramme: (cover?: Cover) => mirror.apply({ do: "setCover", ...(cover && { cover }) }),

    GetRecordInfo: () => JSON.stringify(mirror.ask("recorder")),
    SetRecordInfo: (json: string) => mirror.ask("setRecorder", settingsIn(json)),
    StartRecord: () => mirror.tell("startRecording"),
    StopRecord: () => mirror.tell("stopRecording"),
  };
}
