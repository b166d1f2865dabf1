import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { RenderMode } from "#common/stream.ts";
import { itemsOf, sceneOf, type Uuid } from "#platform/media/programme/programme.ts";
import { isOn } from "#platform/media/programme/settingValues.ts";
import type { MediaEvent, Snapshot } from "#platform/media/protocol.ts";

/**
 * The callbacks that follow from a change of the programme or of what is happening. They come alike
 * for the host's mouse, for calls of this page and for other pages.
 */
export function happenings(after: Snapshot, before: Snapshot): MediaEvent[] {
  const { network } = after.running;
  return [
    ...(network === before.running.network
      ? []
      : [{ type: NativeCallbackType.NETWORK_STATE, owner: "", info: network }]),
    ...selections(after, before),
    ...moves(after, before),
    ...sounds(after, before),
  ];
}

function selections(after: Snapshot, before: Snapshot): MediaEvent[] {
  if (after.programme.scenes === before.programme.scenes) return [];
  return after.programme.scenes.flatMap((scene) => {
    const old = sceneOf(before.programme, scene.uuid);
    if (!old || old === scene) return [];
    const was = new Map(itemsOf(old).map((item) => [item.source, item.selected]));
    return itemsOf(scene)
      .filter((item) => item.selected !== (was.get(item.source) ?? false))
      .map(({ source, selected }) => ({
        type: NativeCallbackType.SOURCE_SELECTED,
        owner: source,
        info: { select: selected, scene: scene.uuid },
      }));
  });
}

/** Every preview hears that something in its scene has moved. */
function moves({ programme }: Snapshot, before: Snapshot): MediaEvent[] {
  const scene = sceneOf(programme, programme.currentScene);
  const old = sceneOf(before.programme, programme.currentScene);
  if (!scene || !old || scene === old) return [];
  const was = new Map(itemsOf(old).map((item) => [item.source, item.transform]));
  const hasMoved = itemsOf(scene).some(
    ({ source, transform }) => was.has(source) && was.get(source) !== transform,
  );
  if (!hasMoved) return [];
  return Object.values(programme.displays)
    .filter((display) => display.mode === RenderMode.PREVIEW_RENDERING)
    .map(({ uuid }) => ({ type: NativeCallbackType.SOURCE_TRANSFORM, owner: uuid, info: {} }));
}

function sounds(after: Snapshot, before: Snapshot): MediaEvent[] {
  const { sources } = after.programme;
  const gone =
    sources === before.programme.sources
      ? []
      : Object.keys(before.programme.sources).filter((uuid) => !sources[uuid]);
  const heard = audible(before);
  return [
    ...gone.map((uuid) => ({
      type: NativeCallbackType.INVALUED_VOLUME_INVOKE,
      owner: uuid,
      info: {},
    })),
    ...[...audible(after)]
      .filter((uuid) => !heard.has(uuid))
      .map((uuid) => ({
        type: NativeCallbackType.LISTEN_ACTIVE_VOLUME,
        owner: "",
        info: { uuid },
      })),
  ];
}

/**
 * What the mixer shows. Callers look a source up in the current scene, so a sound counts once its scene is
 * that one; some sources are made to have no place in it.
 */
export function audible({ programme, running }: Snapshot): Set<Uuid> {
  const scene = sceneOf(programme, programme.currentScene);
  const sources = scene ? itemsOf(scene).map((item) => item.source) : [];
  return new Set(
    sources.filter(
      (uuid) =>
        running.sources[uuid]?.hasSound &&
        !isOn(programme.sources[uuid]?.settings["disable_volcontrol"]),
    ),
  );
}
