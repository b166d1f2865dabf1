import type { StopStreamReason } from "#common/stream.ts";
import type { Statistics } from "#platform/media/protocol.ts";
import type { Source, SourceOwner } from "#streaming/sdk/models/source.ts";

type Services = SourceOwner["services"];

/** What the engine needs of the parts of the workbench that stand above it. */
export interface EngineServices extends Services {
  /** A page-analytics event. */
  record(name: string, parameters?: Readonly<Record<string, unknown>>): void;
  /** What each later event of the page's monitoring carries. */
  setMonitorDimension(name: "dim2", value: number): void;
  reportCostReduction(record: unknown): void;

  isDelayStreamEnabled(): boolean;
  /** The push has to end. */
  leaveAir(reason: StopStreamReason): void;
  /** Ends the stream without overlays, if one runs. */
  tryStopPureStream(reason?: number): void;
  checkPureStreamDropRate(statistics: Statistics): void;
  /** Offers the host green-screen parameters that the service has worked out. */
  setCameraGreenScreenByRtc(offer: { config: unknown; cameraSources: readonly Source[] }): void;
}

/** Who knows the sources of sounds: the engine tells of each that a scene brings back. */
export interface SceneStore {
  setAudioPlayerSourceId(id: string): void;
  addAudioSourceCallback(source: Source): void;
  setAudioMaterialPlayerSourceId(id: string): void;
  addAudioMaterialSourceCallback(source: Source): void;
}
