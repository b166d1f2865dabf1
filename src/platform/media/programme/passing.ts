import type { Command } from "#platform/media/programme/commands.ts";
import {
  type Ending,
  itemOf,
  type Programme,
  sceneOf,
  type Uuid,
} from "#platform/media/programme/programme.ts";

/** Something that ends by itself, with all that takes it away. */
export interface Passing {
  readonly ending: Ending;
  /** Absent for a look, which has its place with its filter. */
  readonly source?: Uuid;
  readonly commands: readonly Command[];
}

export function passingIn({ scenes, output, sources, filters }: Programme): readonly Passing[] {
  const all = output ? [...scenes, output] : scenes;
  const goings = Object.values(sources).flatMap(({ uuid: source, ending }): Passing[] => {
    if (!ending) return [];
    const shownIn = all.filter((scene) => itemOf(scene, source));
    const commands: Command[] = [
      { do: "releaseSource", source },
      ...shownIn.map(({ uuid: scene }): Command => ({ do: "removeItem", scene, source })),
    ];
    return [{ ending, source, commands }];
  });
  const looks = Object.values(filters).flatMap(({ uuid: filter, meanwhile }): Passing[] =>
    meanwhile ? [{ ending: meanwhile.ending, commands: [{ do: "setMeanwhile", filter }] }] : [],
  );
  return [...goings, ...looks];
}

/** Whether viewers see it, or the host before it is on the air. */
export const isInSight = (programme: Programme, source: Uuid): boolean =>
  [programme.output, sceneOf(programme, programme.currentScene)].some(
    (scene) => itemOf(scene, source) !== undefined,
  );
