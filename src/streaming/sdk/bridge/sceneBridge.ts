/*
 * Wraps a scene of the engine and decides what happens to a source's bridge when it leaves the
 * scene. Sources come in as bridges and are unwrapped here; where either side has no native
 * object, the engine is not called. Removing a source or disbanding a group also releases its
 * bridge, but only after the engine reports success, so a failed call leaves it usable.
 */
import type { SceneOrderMove } from "#common/sceneEditing.ts";
import { SourceAddMode } from "#common/sources.ts";
import type { Outcome } from "#platform/media/client/nativeObject.ts";
import type { NativeScene } from "#platform/media/client/nativeScene.ts";
import { client } from "#platform/media/client/pageClient.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { bridgeOver } from "#streaming/sdk/bridge/nativeBridge.ts";
import type { SourceBridge } from "#streaming/sdk/bridge/sourceBridge.ts";

const SceneOperations = bridgeOver<NativeScene>()({
  forward: [
    "GetSourceList",
    "SetName",
    "Name",
    "SetLocalSaved",
    "GetLocalSaved",
    "DetectMissingFiles",
    "Duplicate",
    "GetUUID",
    "Release",
  ],
});

export class SceneBridge extends SceneOperations {
  constructor(name: string, isHosts: boolean, native?: NativeScene) {
    super(native ?? client.newScene(name, isHosts));
  }

  AddSource(
    { nativeIns: source }: SourceBridge,
    mode: SourceAddMode = SourceAddMode.ONLY_PREVIEW,
  ): Outcome | undefined {
    return source && this.nativeIns?.AddSource(source, mode);
  }

  /** The source itself is let go as well. */
  RemoveSource(source: SourceBridge): Outcome | undefined {
    const outcome = source.nativeIns && this.nativeIns?.RemoveSource(source.nativeIns);
    // Logged before the release, while the source can still be asked for its uuid.
    rendererLogger.info("[StreamSdk]RemoveSource", source.GetUUID(), outcome);
    if (outcome?.ret) source.Release();
    return outcome;
  }

  /** To another scene. */
  GiveUp({ nativeIns: source }: SourceBridge): void {
    // Unlike RemoveSource this never releases the source, because the other scene goes on using
    // it.
    if (source) this.nativeIns?.RemoveSource(source);
  }

  DisbandGroup(group: SourceBridge): boolean {
    // A missing scene or group counts as not done, so the group is then not released.
    const isDone = (group.nativeIns && this.nativeIns?.DisbandGroup(group.nativeIns))?.ret ?? false;
    if (isDone) group.Release();
    return isDone;
  }

  /**
   * Both sources are named by text, not passed as bridges; without a native scene the answer is
   * false.
   */
  MoveOrder(source: string, over: string, order: SceneOrderMove): boolean {
    return this.nativeIns?.MoveOrder(source, over, order).ret ?? false;
  }
}
