import { seenSystem } from "#common/seenSystem.ts";
import { isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { isHttpUrl } from "#renderer/base/addresses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { SceneUploadState } from "#renderer/base/tables/sceneSync.ts";
import {
  type KeptScene,
  type KeptSource,
  mirrorOf,
} from "#streaming/direction/cloudScenes/keptScene.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

const { CAMERA, GROUP } = SourceType;
const hasFile = (type: unknown) => isSource(type, "file");

/** The scene for the host's other machines, and the local files that go with it, by source. */
export function describeScene(scene: Scene): {
  sceneDsl: KeptScene & { name: string };
  uploadFiles: Readonly<Record<string, string>>;
} {
  const uploadFiles: Record<string, string> = {};
  const date = Date.now();
  return {
    sceneDsl: {
      name: scene.name,
      id: `${scene.uuid}_${date}`,
      os: `${seenSystem.platform} ${seenSystem.release}`,
      version: textOf(localStore.get(StoreKey.APP_VERSION)),
      userName: textOf(localStore.get(StoreKey.LOGIN_NAME)),
      userId: textOf(localStore.get(StoreKey.LOGIN_ID)),
      date,
      sceneConfig: { sceneName: scene.name },
      sourceList: describeAll(scene.sources, uploadFiles),
    },
    uploadFiles,
  };
}

function describeAll(
  sources: readonly Source[],
  files: Record<string, string>,
  group?: Source,
): KeptSource[] {
  return sources
    .filter(({ type }) => hasFile(type) || type === CAMERA || type === GROUP)
    .flatMap((source) => {
      try {
        return describe(source, files, group);
      } catch (error) {
        rendererLogger.error("[getSourceDsl]fail", source.name, error);
        return [];
      }
    });
}

function describe(source: Source, files: Record<string, string>, group?: Source): KeptSource {
  const { name, uuid, type, visible, locked, uneditable, childSource } = source;
  const setting = hasFile(type)
    ? (JSON.parse(source.getSettings() ?? "") as Record<string, unknown>)
    : undefined;
  const file = textOf(setting?.["local_file"] || setting?.["file"] || setting?.["input"]);
  const httpFile = isHttpUrl(file);
  if (setting && !httpFile) files[uuid] = file;
  const transform = rootStore().streaming.displayPreview?.getSourceTransformInfo(source, group);
  const mirror = mirrorOf(source.layer?.transform);
  return {
    name,
    id: uuid,
    visible,
    locked,
    uneditable,
    localSaved: isSameString(source.getLocalSaved(), true),
    fileInfo: { size: 0 },
    ...(type !== undefined && { type }),
    transform: JSON.stringify(transform ? { ...transform, ...mirror } : ""),
    cdnHttpUrl: httpFile ? textOf(setting?.["file"] || file) : "",
    httpFile,
    state: httpFile ? SceneUploadState.UPLOAD_NO : SceneUploadState.UPLOAD_WAIT,
    ...(setting && { setting }),
    childSource: type === GROUP ? describeAll(childSource, files, source) : [],
  };
}
