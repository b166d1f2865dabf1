import type { SceneOrderMove } from "#common/sceneEditing.ts";
import { SourceAddMode } from "#common/sources.ts";
import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import {
  type Connection,
  NativeObject,
  type Outcome,
} from "#platform/media/client/nativeObject.ts";
import { NativeSource } from "#platform/media/client/nativeSource.ts";
import {
  type Item,
  itemOf,
  type Scene,
  sceneOf,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import type { MissingFiles } from "#platform/media/protocol.ts";

/** A source of a scene with what belongs to it. */
export interface SourceEntry {
  readonly source: NativeSource;
  readonly source_filter_list: readonly NativeFilter[];
  /** A group's members; none for any other source. */
  readonly group_source_list: readonly SourceEntry[];
}

export class NativeScene extends NativeObject {
  /** Scenes that are not the host's own are never listed or kept. */
  static create(connection: Connection, name: string, isHosts: boolean): NativeScene {
    const uuid = crypto.randomUUID();
    connection.mirror.apply({ do: "createScene", uuid, name, internal: !isHosts });
    return new NativeScene(connection, uuid);
  }

  get #scene(): Scene | undefined {
    return sceneOf(this.programme, this.uuid);
  }

  Name(): string {
    return this.#scene?.name ?? "";
  }

  SetName(name: string): void {
    this.mirror.apply({ do: "setScene", scene: this.uuid, name });
  }

  /** The top layer first. */
  GetSourceList(): SourceEntry[] {
    return (this.#scene?.items ?? []).map((item) => this.#entry(item));
  }

  #entry(item: Item): SourceEntry {
    const source = new NativeSource(this.connection, item.source, this.uuid);
    return {
      source,
      source_filter_list: source.Filters(),
      group_source_list: (item.members ?? []).map((member) => this.#entry(member)),
    };
  }

  /** On top. In director mode the viewers see it after the next transition, unless it goes out now. */
  AddSource(source: NativeSource, mode: SourceAddMode = SourceAddMode.ONLY_PREVIEW): Outcome {
    const { scene } = source;
    source.scene = this.uuid; // first: who follows the programme reads the layer's flags at once
    const ret = this.mirror.apply({
      do: "addItem",
      scene: this.uuid,
      source: source.uuid,
      onAir: mode === SourceAddMode.ONLY_OUTPUT,
    });
    if (!ret) source.scene = scene;
    return { ret };
  }

  /** A group goes with its members. */
  RemoveSource({ uuid: source }: NativeSource): Outcome {
    const members = itemOf(this.#scene, source)?.members ?? [];
    return {
      // released first: one that another scene has let go already is gone once no item shows it
      ret: this.mirror.apply(
        ...members.map((member) => ({ do: "releaseSource", source: member.source }) as const),
        { do: "removeItem", scene: this.uuid, source },
      ),
    };
  }

  MoveOrder(source: Uuid, over: Uuid, order: SceneOrderMove): Outcome {
    return { ret: this.mirror.apply({ do: "moveItem", scene: this.uuid, source, over, order }) };
  }

  DisbandGroup(group: NativeSource): Outcome {
    return {
      ret: this.mirror.apply({ do: "disbandGroup", scene: this.uuid, group: group.uuid }),
    };
  }

  /** The same sources with an order and places of their own. */
  Duplicate(_type: number, name: string): NativeScene | undefined {
    const uuid = crypto.randomUUID();
    return this.mirror.apply({ do: "copyScene", uuid, scene: this.uuid, name })
      ? new NativeScene(this.connection, uuid)
      : undefined;
  }

  SetLocalSaved(saved: boolean): void {
    this.mirror.apply({ do: "setScene", scene: this.uuid, saved });
  }

  GetLocalSaved(): boolean {
    return this.#scene?.saved ?? false;
  }

  DetectMissingFiles(): MissingFiles[] {
    return this.mirror.ask("missingFiles").filter(({ uuid }) => uuid === this.uuid);
  }

  /** The host's own scenes stay until they are removed; others end with their maker's handle. */
  Release(): void {
    if (this.#scene?.internal) this.mirror.apply({ do: "removeScene", scene: this.uuid });
  }
}
