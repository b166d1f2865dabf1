import type { Statistics } from "#platform/media/protocol.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** What the engine needs of the parts of the workbench that stand above it. */
export interface EngineServices {
  /** Seconds; 0 keeps a toast until it is closed. */
  readonly toast: {
    info(text: string, seconds?: number): void;
    error(text: string, seconds?: number): void;
    /** The trouble that this text told of is over. */
    close(text: string): void;
  };
  /** A page-analytics event. */
  record(name: string, parameters?: Readonly<Record<string, unknown>>): void;
  /** What each later event of the page's monitoring carries. */
  setMonitorDimension(name: "dim2", value: number): void;
  reportCostReduction(record: unknown): void;
  /** How long an operation took. */
  logOperation(event: OperationLog): void;

  isDelayStreamEnabled(): boolean;
  /** Ends the stream without overlays, if one runs. */
  tryStopPureStream(engine: StreamSdk, reason?: number): void;
  checkPureStreamDropRate(engine: StreamSdk, statistics: Statistics): void;
  /** Offers the host green-screen parameters that the service has worked out. */
  setCameraGreenScreenByRtc(offer: { config: unknown; cameraSources: readonly Source[] }): void;
  /** Fits a new source to the screen at its first picture. */
  checkSourceAdaptSize(source: Source): void;
}

export interface OperationLog {
  /** A path such as "source_handle/n_move". */
  readonly eventKey: string;
  readonly time: number;
  readonly taskCount?: number;
}

/** The part of the workbench's store that the engine keeps up to date. */
export interface SceneStore {
  setAudioPlayerSourceId(id: string): void;
  addAudioSourceCallback(source: Source): void;
  setAudioMaterialPlayerSourceId(id: string): void;
}
