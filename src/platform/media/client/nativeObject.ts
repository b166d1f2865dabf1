import type { Callbacks } from "#platform/media/client/callbacks.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Programme, Settings, Transform, Uuid } from "#platform/media/programme/programme.ts";

/** What all objects of a page share. */
export interface Connection {
  readonly mirror: Mirror;
  readonly callbacks: Callbacks;
  /** Sources whose pictures fill the old ones' places. */
  readonly keptPlaces: Set<Uuid>;
  /** What the host copied last in a transform menu. */
  copiedTransform?: Transform;
  /** What a new green-screen filter begins with. */
  greenScreenDefaults?: Settings;
}

/** An operation that can fail says so. */
export interface Outcome {
  readonly ret: boolean;
}

/**
 * A light handle on something in the programme, named by its uuid. When that is gone, each operation
 * does nothing and a read gives what an empty one would.
 */
export abstract class NativeObject {
  readonly uuid: Uuid;
  protected readonly connection: Connection;

  constructor(connection: Connection, uuid: Uuid) {
    this.connection = connection;
    this.uuid = uuid;
  }

  GetUUID(): Uuid {
    return this.uuid;
  }

  protected get mirror(): Mirror {
    return this.connection.mirror;
  }

  protected get programme(): Programme {
    return this.connection.mirror.state.programme;
  }
}

/** Settings come as JSON text from callers; what is no object changes nothing. */
export function settingsIn(json: string): Settings {
  try {
    const value: unknown = JSON.parse(json);
    return typeof value === "object" && value !== null ? (value as Settings) : {};
  } catch {
    return {};
  }
}
