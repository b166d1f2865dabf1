import { MaskHappyIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { files } from "#platform/desktop/page/files.ts";
import { extractedAssetFolder, imageToDataUrl, isAssetMissing } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import {
  cardOf,
  type OfferedMaterial,
  queryMaterialTemplate,
} from "#renderer/remote/materialLibrary.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { GhostCards, PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { interactMaterial } from "#windows/props.ts";

import css from "#pages/props/InteractMaterial.module.css";

const workbench = workbenchOf(interactMaterial);
const logged = clickLog("interact-material")("app__effect-material");

/** One prop for the camera; some come with a picture that tells how they are set off. */
export function InteractMaterial() {
  const offered = useFetching("[InteractMaterial]load", loadProps);
  /** Folder of the prop that the camera wears. */
  const [{ mediaAIPath: worn, camera }, setWorn] = useState({ mediaAIPath: "", camera: "" });
  useEffect(() => workbench.on({ [IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL]: setWorn }), []);

  return (
    <WindowFrame subTitle={camera}>
      <main className={css.props}>
        <Fetched
          from={offered}
          ghosts={<GhostCards count={12} columns={6} />}
          empty={<Empty sign={MaskHappyIcon}>暂无道具</Empty>}
        >
          {(props) => (
            <PictureChoice
              hasPlates
              columns={6}
              cards={props.map(cardOf)}
              chosen={
                worn
                  ? props.find(({ resourceUrl }) => extractedAssetFolder(resourceUrl) === worn)?.tid
                  : undefined
              }
              onChoose={(tid) => choose(props.find((each) => each.tid === tid))}
              onChooseNone={() => choose(undefined)}
              logged={logged}
              renderHint={(key) => (
                <Guide resource={props.find(({ tid }) => tid === key)?.resourceUrl ?? ""} />
              )}
            />
          )}
        </Fetched>
      </main>
    </WindowFrame>
  );
}

function choose(prop: OfferedMaterial | undefined): void {
  rendererLogger.info("[InteractMaterial]onMaterialClick", JSON.stringify(prop));
  const folder = prop ? extractedAssetFolder(prop.resourceUrl) : "";
  if (folder === undefined) toast.error("资源下载失败，请下次重试");
  else workbench.say(IpcChannel.EVENT_UPDATE_INTERACT_MATERIAL, { mediaAIPath: folder });
}

function Guide({ resource }: { resource: string }) {
  const [picture] = useState(() => {
    const folder = extractedAssetFolder(resource);
    const file = `${folder}/guide.png`;
    return folder && files.exists(file) ? imageToDataUrl(file) : undefined;
  });
  return picture ? <img className={css.guide} src={picture} alt="" /> : "人脸识别，无需手势激活";
}

/** Those that are missing on this machine are fetched. */
async function loadProps(): Promise<readonly OfferedMaterial[]> {
  const version = localStore.get(StoreKey.INTERACT_MATERIAL_PYXO_VERSION);
  const props = await queryMaterialTemplate("28002", version);
  const url = props.map(({ resourceUrl }) => resourceUrl).filter(isAssetMissing);
  if (url.length > 0) tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
  return props;
}
