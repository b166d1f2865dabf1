import { makerOf } from "#platform/media/engine/makers.ts";
import {
  itemsOf,
  outputScene,
  type Programme,
  type Scene,
  sceneOf,
  type Uuid,
} from "#platform/media/programme/programme.ts";
import { isOn, textSetting } from "#platform/media/programme/settingValues.ts";
import { WITHOUT_VIRTUAL_CAMERAS } from "#platform/media/protocol.ts";

/** Which sources need their devices, and which of them are seen and heard. */
export interface Activity {
  /** Stands in some scene, is shown by a display, or belongs to no scene at all. */
  readonly inUse: ReadonlySet<Uuid>;
  /** Seen by the viewers or in the preview. */
  readonly shown: ReadonlySet<Uuid>;
  /** Those that are seen together with a camera or a captured screen. */
  readonly besideLive: ReadonlySet<Uuid>;
  /** Heard by the viewers. */
  readonly heard: ReadonlySet<Uuid>;
}

export function activityOf(programme: Programme): Activity {
  const scenes = [...programme.scenes, ...(programme.output ? [programme.output] : [])];
  const displayed = Object.values(programme.displays).flatMap(({ source }) => source ?? []);
  const always = Object.values(programme.sources).flatMap(({ uuid, isDefaultDevice }) =>
    isDefaultDevice ? [uuid] : [],
  );
  const onAir = visibleIn(outputScene(programme));
  const preview = visibleIn(sceneOf(programme, programme.currentScene));
  const used = [
    ...scenes.flatMap((scene) => itemsOf(scene).map((item) => item.source)),
    ...displayed,
    ...always,
  ];
  return {
    inUse: new Set(used.filter((uuid) => !isWithheld(programme, uuid))),
    shown: new Set([...onAir, ...preview, ...displayed]),
    besideLive: new Set(
      [onAir, preview].flatMap((seen) =>
        seen.some((uuid) => makerOf(programme.sources[uuid]).isLive) ? seen : [],
      ),
    ),
    heard: new Set([...onAir, ...always]),
  };
}

/** It keeps its place in the host's scenes and comes back when he may use it again. */
function isWithheld({ sources, values }: Programme, uuid: Uuid): boolean {
  return (
    isOn(values[WITHOUT_VIRTUAL_CAMERAS]) &&
    textSetting(sources[uuid]?.settings["video_device_id"]).includes("Virtual Camera")
  );
}

/** A hidden group hides its members. */
function visibleIn(scene: Scene | undefined): Uuid[] {
  return (scene?.items ?? []).flatMap(({ visible, source, members }) => {
    if (!visible) return [];
    return [source, ...(members ?? []).flatMap((item) => (item.visible ? [item.source] : []))];
  });
}
