import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import type { Material } from "#gateway/protocol/calls/liveRoom.ts";
import { files } from "#platform/desktop/page/files.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { extractedAssetFolder, imageToDataUrl, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { interactMaterial } from "#windows/props.ts";

import css from "#pages/props/InteractMaterial.module.css";

const workbench = workbenchOf(interactMaterial);
const logged = clickLog("interact-material")("app__effect-material");

interface Prop extends Material {
  readonly tid: string;
  readonly name: string;
  readonly logoUrl: string;
}

/** One prop for the camera; some come with a picture that tells how they are set off. */
export function InteractMaterial() {
  const [props, setProps] = useState<readonly Prop[]>([]);
  /** Folder of the prop that the camera wears. */
  const [worn, setWorn] = useState(() => textOf(localStore.get(StoreKey.INTERACT_MATERIAL_PATH)));
  useEffect(() => {
    loadProps().then(setProps, (error: unknown) =>
      rendererLogger.error("[InteractMaterial]load", error),
    );
    return workbench.on({
      [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: ({ mediaAIPath = "" }) => setWorn(mediaAIPath),
    });
  }, []);

  const choose = (tid: string | undefined) => {
    const prop = props.find((each) => each.tid === tid);
    rendererLogger.info("[InteractMaterial]onMaterialClick", JSON.stringify(prop));
    const folder = prop ? extractedAssetFolder(prop.resourceUrl) : "";
    if (folder === undefined) toast.error("资源下载失败，请下次重试");
    else workbench.say(IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL, { mediaAIPath: folder });
  };
  return (
    <WindowFrame>
      <main className={css.props}>
        <PictureChoice
          hasPlates
          columns={6}
          cards={props.map(({ tid, name, logoUrl }) => ({
            key: tid,
            title: name,
            picture: logoUrl,
          }))}
          chosen={
            worn
              ? props.find(({ resourceUrl }) => extractedAssetFolder(resourceUrl) === worn)?.tid
              : undefined
          }
          onChoose={choose}
          onChooseNone={() => choose(undefined)}
          logged={logged}
          renderHint={(key) => (
            <Guide resource={props.find(({ tid }) => tid === key)?.resourceUrl ?? ""} />
          )}
        />
      </main>
    </WindowFrame>
  );
}

function Guide({ resource }: { resource: string }) {
  const [picture] = useState(() => {
    const folder = extractedAssetFolder(resource);
    const file = `${folder}/guide.png`;
    return folder && files.exists(file) ? imageToDataUrl(file) : undefined;
  });
  return picture ? <img className={css.guide} src={picture} alt="" /> : "人脸识别，无需手势激活";
}

/** Of the service's first category; those that are missing on this machine are fetched. */
async function loadProps(): Promise<readonly Prop[]> {
  const { model: categories = [] } = await liveRoomApi.listOrvpaiCategories({
    templateId: "28002",
    materialType: "100",
  });
  const [category] = categories;
  if (!category) return [];
  const { templateId = "28002", materialType, categoryId } = category;
  const version = localStore.get<string>(StoreKey.INTERACT_MATERIAL_PYXO_VERSION);
  const { model } = await liveRoomApi.listOrvpaiMaterials({
    templateId,
    materialType,
    categoryId,
    ...(version && { version }),
  });
  if (!Array.isArray(model)) return [];
  const url = model.map(({ resourceUrl }) => resourceUrl).filter(isAssetMissing);
  shell.post(IpcChannel.START_DOWNLOAD_FILE, { url });
  return model as Prop[];
}
