import { isSource } from "#common/sourceKinds.ts";
import { TIMEPOINT_VIDEO_PREFIX } from "#common/sources.ts";
import {
  type Item,
  outputScene,
  type Programme,
  type Scene,
} from "#platform/media/programme/programme.ts";

const known = new WeakMap<Scene, Scene | false>();

/**
 * The viewers' picture without what lies above the host's camera, or above the service's film in its
 * place. Nothing when nobody is to be seen, or nothing but the camera: then it would be the same picture.
 */
export function pureScene(programme: Programme): Scene | undefined {
  const output = outputScene(programme);
  if (!output) return undefined;
  let pure = known.get(output);
  if (pure === undefined) {
    pure = without(output, programme) ?? false;
    known.set(output, pure);
  }
  return pure || undefined;
}

function without(output: Scene, { sources }: Programme): Scene | undefined {
  const layers = output.items.flatMap(layersIn);
  const first = layers.findIndex(({ source, visible }) => {
    const { name = "", type } = sources[source] ?? {};
    return name.includes(TIMEPOINT_VIDEO_PREFIX) || (visible && isSource(type, "host"));
  });
  if (first < 0 || layers.length < 2) return undefined;
  const items = layers.slice(first).filter(({ visible }) => visible);
  return { ...output, uuid: `${output.uuid}-pure`, items };
}

/** A group's members stand for it; hidden with it. */
const layersIn = (item: Item): readonly Item[] =>
  item.members?.map((member) => ({ ...member, visible: item.visible && member.visible })) ?? [item];
