import { downloadedName } from "#common/downloadTask.ts";
import { isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import type { Transform } from "#platform/media/programme/programme.ts";
import type { SceneUploadState } from "#renderer/base/tables/sceneSync.ts";

/**
 * Scenes as the service keeps them for a host's other machines: other versions of the program read the
 * same records, so every field keeps its name.
 */

/** A layer; members of a group stand inside it. */
export interface KeptSource {
  /** The uuid that it had in the engine. */
  id: string;
  name?: string;
  type?: SourceType;
  visible?: boolean;
  locked?: boolean;
  uneditable?: boolean;
  localSaved?: boolean;
  /** Bytes. */
  fileInfo?: { size: number };
  /** JSON text of its place. */
  transform?: string;
  childSource?: readonly KeptSource[];
  /** The file lies on the web by itself: nothing has to be fetched. */
  httpFile?: boolean;
  cdnHttpUrl?: string;
  state?: SceneUploadState;
  /** Of a picture or film. */
  setting?: Readonly<Record<string, unknown>>;
}

export interface KeptScene {
  id: string | number;
  name?: string;
  os?: string;
  version?: string;
  userName?: string;
  userId?: string;
  date?: number;
  sceneConfig?: { sceneName: string };
  /** The top one first. */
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

/** Names a scene's files on this machine, and the task that fetches them: one folder's name, whatever it says. */
export const sceneTaskKey = ({ id, rule }: SceneTemplate): string =>
  `${id}_${rule.id}`.replaceAll(/[^\w.-]|^\.+/g, "-");

/** Groups stand before their members. */
export function listSceneCdnFiles(sources: readonly KeptSource[], folder: string): SceneFile[] {
  return sources.flatMap(({ id, cdnHttpUrl: cdn, httpFile, childSource = [] }) => {
    const fileName = cdn && !httpFile ? downloadedName(cdn) : undefined;
    const own = cdn && fileName && { id, fileName, cdn, locaFilePath: `${folder}/${fileName}` };
    return [...(own ? [own] : []), ...listSceneCdnFiles(childSource, folder)];
  });
}

/** A group counts as one, and so does each of its members. */
export const countSceneSources = ({ sourceList = [] }: KeptScene): number =>
  sourceList.reduce((sum, { childSource = [] }) => sum + 1 + childSource.length, 0);

/** A picture or video can be kept only where the service has its file. */
export const isSyncableSource = ({ type, httpFile, cdnHttpUrl }: KeptSource): boolean =>
  !isSource(type, "file") || Boolean(httpFile || cdnHttpUrl);

/** Groups are found by their members only; of several with that id the last one counts. */
export const findSceneSource = (
  id: string,
  { sourceList = [] }: KeptScene,
): KeptSource | undefined =>
  sourceList
    .flatMap((source) => (source.childSource?.length ? source.childSource : [source]))
    .findLast((source) => source.id === id);

/** "X-云端", or with the next number once that name or a numbered one is taken. */
export function restoredSceneName(templateName: string, names: readonly string[]): string {
  const base = `${templateName}-云端`;
  const numbers = names.flatMap((name) => {
    const at = name.indexOf(base);
    if (at < 0) return [];
    const rest = name.slice(at + base.length);
    const number = rest === "" ? 0 : Number.parseInt(rest, 10);
    return Number.isNaN(number) ? [] : [number];
  });
  return numbers.length > 0 ? `${base}${Math.max(0, ...numbers) + 1}` : base;
}

/** The preview's description of a place has lengths alone: this is what they leave out. */
export const mirrorOf = ({ scaleX = 1, scaleY = 1 }: Partial<Transform> = {}) => ({
  scale: { x: { value: Math.sign(scaleX) }, y: { value: Math.sign(scaleY) } },
});

/** A place as the preview describes it, without all that is for an editor. */
export function flattenTransformInfo(text: string | undefined): string {
  type Field = { value: unknown };
  type Described = Record<string, Record<string, Field>> & Record<string, Field>;
  try {
    const info = JSON.parse(text ?? "") as Described;
    const values = (name: string, parts: readonly string[]) =>
      Object.fromEntries(parts.map((part) => [part, info[name]![part]!.value]));
    return JSON.stringify({
      位置: values("位置", ["x", "y"]),
      大小: values("大小", ["width", "height"]),
      边框大小: values("边框大小", ["width", "height"]),
      裁剪: values("裁剪", ["左", "右", "上", "下"]),
      ...(info["scale"] && { scale: values("scale", ["x", "y"]) }),
      旋转: info["旋转"]!.value,
      对齐点: info["对齐点"]!.value,
      边框类型: info["边框类型"]!.value,
      边框内对齐方式: info["边框内对齐方式"]!.value,
    });
  } catch {
    return "{}";
  }
}

/** A camera or film that had no picture yet when it was kept has none. */
export function hasSize(info: string): boolean {
  type Size = Partial<Record<"width" | "height", number>>;
  const { 大小: size, 边框类型: bounds } = JSON.parse(info) as { 大小?: Size; 边框类型?: number };
  return Boolean(bounds || (size?.width && size.height));
}

/**
 * One after the other these give a new source that place. What has its value already is left alone, so the
 * crop comes first: size and place are those of what it leaves.
 */
export function placingSteps(info: string): [first: string, all: string] {
  const { 裁剪, 对齐点 } = JSON.parse(info) as Record<string, unknown>;
  return [JSON.stringify({ 裁剪, 对齐点 }), info];
}
