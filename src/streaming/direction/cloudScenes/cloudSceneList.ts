import { customTemplateApi } from "#gateway/client/api/customTemplateApi.ts";
import { TemplateKind } from "#gateway/protocol/calls/customTemplate.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { SceneDownloadState } from "#renderer/base/tables/sceneSync.ts";
import {
  countSceneSources,
  type KeptScene,
  listSceneCdnFiles,
  type SceneTemplate,
} from "#streaming/direction/cloudScenes/keptScene.ts";
import { checkSceneResourceFiles } from "#streaming/direction/cloudScenes/sceneFiles.ts";
import {
  type CloudScene,
  streamSynchronStore as store,
  UNREAD_RULE,
} from "#streaming/state/streamSynchronStore.ts";

const { NORMAL, IS_DOWNLOAD, WAIT_S } = SceneDownloadState;

const sceneOf = (id: string) => store.cloudsSceneList.find((scene) => scene.id === id);

/** Once the scene itself has been read. */
export const templateOf = ({ id, rule }: CloudScene): SceneTemplate | undefined =>
  rule.id === undefined ? undefined : { id, rule: rule as SceneTemplate["rule"] };

/** The host's scenes at the service; what is known of them already stays. False when nobody could be asked. */
export async function getSceneListByClouds(checkLocal = false): Promise<boolean> {
  try {
    const { data } = await customTemplateApi.getCommonTemplateListReq({
      type: TemplateKind.SCENE_SYNCHRON,
      noNeedRule: true,
    });
    if (!data) return true;
    store.cloudsSceneList = data.map(
      ({ id, type, name, gmtCreate, gmtModified }) =>
        sceneOf(id) ?? { id, type, name, gmtCreate, gmtModified, rule: UNREAD_RULE },
    );
  } catch (error) {
    rendererLogger.info("[getCommonTemplateListReq] fail", error);
    store.cloudsSceneList = [];
    return false;
  }
  if (checkLocal) await checkLocalSceneIdList();
  return true;
}

async function getSceneDslInfo(id: string): Promise<void> {
  try {
    const { rule } = await customTemplateApi.getTemplate({ id });
    if (rule) changeSceneRuleById(id, rule);
  } catch (error) {
    rendererLogger.info("[getSceneDslInfo fail]", id, error);
  }
}

function changeSceneRuleById(id: string, text: string): void {
  try {
    const { sceneDsl, uploadFiles } = JSON.parse(text) as {
      sceneDsl: KeptScene;
      uploadFiles?: Record<string, string>;
    };
    store.changeRule(id, {
      ...UNREAD_RULE,
      ...sceneDsl,
      sourceCount: countSceneSources(sceneDsl),
      downloadCount: listSceneCdnFiles(sceneDsl.sourceList ?? [], "").length,
      filesMap: uploadFiles ?? {},
    });
  } catch (error) {
    rendererLogger.info("[changeSceneRuleById fail] parse", id, error);
  }
}

/** Finds out which scenes have all their files here. */
export async function checkLocalSceneIdList(id?: string): Promise<void> {
  const looked = store.cloudsSceneList.filter(
    (scene) => (id === undefined || scene.id === id) && scene.rule.synchronState !== IS_DOWNLOAD,
  );
  await Promise.all(
    looked.map(async (scene) => {
      try {
        await changeLocalSceneIdItem(scene);
        rendererLogger.info("[checkLocalSceneIdList success]", scene.id);
      } catch (error) {
        rendererLogger.info("[checkLocalSceneIdList fail]", scene.id, error);
      }
    }),
  );
}

async function changeLocalSceneIdItem({ id, rule }: CloudScene): Promise<void> {
  if (rule.id === undefined) await getSceneDslInfo(id);
  const scene = sceneOf(id);
  const template = scene && templateOf(scene);
  if (!template) return;
  const needsFiles = listSceneCdnFiles(template.rule.sourceList ?? [], "").length > 0;
  if (needsFiles && !store.targetLocalPath) {
    rendererLogger.info("[checkLocalSceneIdList fail] targetLocalPath is null");
    return;
  }
  const local = needsFiles ? checkSceneResourceFiles(template) : undefined;
  if (!local) store.changeRule(id, { synchronState: WAIT_S, localFileMap: [] });
  else if (local.result)
    store.changeRule(id, { synchronState: WAIT_S, localFileMap: local.fileInfo });
  else store.changeRule(id, { synchronState: NORMAL });
}
