import { PUNISHMENT_SOURCE_NAME, SourceType, TIMEPOINT_VIDEO_PREFIX } from "#common/sources.ts";
import {
  type Item,
  outputScene,
  type Programme,
  type Scene,
} from "#platform/media/programme/programme.ts";

const cameras: ReadonlySet<unknown> = new Set([
  SourceType.CAMERA,
  SourceType.MOBILE_CAMERA,
  SourceType.DECKLINK,
]);

const known = new WeakMap<Scene, Scene | false>();

/**
 * The viewers' picture without what lies above the host's camera, or above the service's film in its
 * place. Nothing when nobody is to be seen, or nothing but the camera: then it would be the same picture.
 * What the service blacks out is black here too.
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
  const isCover = ({ source }: Item) => sources[source]?.name === PUNISHMENT_SOURCE_NAME;
  const all = output.items.flatMap(layersIn);
  const layers = all.filter((layer) => !isCover(layer));
  const first = layers.findIndex(({ source, visible }) => {
    const { name = "", type } = sources[source] ?? {};
    return name.includes(TIMEPOINT_VIDEO_PREFIX) || (visible && cameras.has(type));
  });
  if (first < 0 || layers.length < 2) return undefined;
  const below = layers.slice(first).filter(({ visible }) => visible);
  const items = [...all.filter(isCover), ...below];
  return { ...output, uuid: `${output.uuid}-pure`, items };
}

/** A group's members stand for it; hidden with it. */
const layersIn = (item: Item): readonly Item[] =>
  item.members?.map((member) => ({ ...member, visible: item.visible && member.visible })) ?? [item];
