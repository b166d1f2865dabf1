import { SourceType } from "#common/sources/sourceType.ts";

/** Scenes as the service keeps them for a host's other machines. */

export interface KeptSource {
  id: string;
  type?: SourceType;
  childSource?: readonly KeptSource[];
  /** The file lies on the web by itself: nothing has to be fetched. */
  httpFile?: boolean;
  cdnHttpUrl?: string;
}

export interface KeptScene {
  id: string | number;
  sourceList?: readonly KeptSource[];
}
export interface SceneTemplate {
  id: string | number;
  rule: KeptScene;
}

export interface SceneFile {
  id: string;
  fileName: string;
  cdn: string;
  locaFilePath: string;
}

/** Names a scene's files on this machine, and the task that fetches them. */
export const sceneTaskKey = ({ id, rule }: SceneTemplate): string => `${id}_${rule.id}`;

/** Groups stand before their members. */
export function listSceneCdnFiles(sources: readonly KeptSource[], folder: string): SceneFile[] {
  return sources.flatMap(({ id, cdnHttpUrl: cdn, httpFile, childSource = [] }) => {
    const fileName = cdn?.includes("/") && !httpFile ? (cdn.split("/").at(-1) ?? "") : "";
    const own = cdn && fileName && { id, fileName, cdn, locaFilePath: `${folder}/${fileName}` };
    return [...(own ? [own] : []), ...listSceneCdnFiles(childSource, folder)];
  });
}

/** A group counts as one, and so does each of its members. */
export const countSceneSources = ({ sourceList = [] }: KeptScene): number =>
  sourceList.reduce((sum, { childSource = [] }) => sum + 1 + childSource.length, 0);

/** A picture or video can be kept only where the service has its file. */
export const isSyncableSource = ({ type, httpFile, cdnHttpUrl }: KeptSource): boolean =>
  (type !== SourceType.IMAGE && type !== SourceType.MEDIA) || Boolean(httpFile || cdnHttpUrl);

/** Groups are found by their members only; of several with that id the last one counts. */
export const findSceneSource = (
  id: string,
  { sourceList = [] }: KeptScene,
): KeptSource | undefined =>
  sourceList
    .flatMap((source) => (source.childSource?.length ? source.childSource : [source]))
    .findLast((source) => source.id === id);
