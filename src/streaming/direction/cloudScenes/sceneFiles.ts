/*
 * Tells whether the files of a kept scene already lie on this machine. The expected paths are
 * derived from the stored root folder and the scene's task key, then looked up on disk; their
 * contents are not compared.
 */
import { StoreKey } from "#common/storeKey.ts";
import { files } from "#platform/desktop/page/files.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import {
  listSceneCdnFiles,
  sceneTaskKey,
  type SceneTemplate,
} from "#streaming/direction/cloudScenes/keptScene.ts";

/** The files that a kept scene needs on this machine. */

/** The files of a scene and whether all are here; nothing for a scene without any. */
export function checkSceneResourceFiles(template: SceneTemplate) {
  const root = localStore.get(StoreKey.LOCAL_SAVE_SCENE_RESOURCE_PATH) ?? "";
  const dirPath = `${root}/${sceneTaskKey(template)}`;
  const fileInfo = listSceneCdnFiles(template.rule.sourceList ?? [], dirPath);
  // Undefined, unlike a false result, means that there is nothing to fetch.
  if (fileInfo.length === 0) return undefined;
  const chileFiles = fileInfo.map(({ fileName }) => fileName);
  return { result: checkDirAndChildFileExist({ dirPath, chileFiles }), fileInfo };
}

export function checkDirAndChildFileExist(wanted: {
  dirPath: string;
  chileFiles: readonly string[];
}): boolean {
  const { dirPath, chileFiles } = wanted;
  // The folder is asked for first and the search ends at the first miss, so a missing folder logs
  // one line instead of one for each file.
  return (
    isThere("Directory", dirPath) &&
    chileFiles.every((name) => isThere("File", `${dirPath}/${name}`))
  );
}

function isThere(kind: string, path: string): boolean {
  if (files.exists(path)) return true;
  rendererLogger.info(`[checkDirAndChildFileExist] ${kind} ${path} does not exist.`);
  return false;
}
