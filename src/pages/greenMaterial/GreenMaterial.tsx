import { Badge, Button, Tabs, UnstyledButton } from "@mantine/core";
import { ImageIcon, PlusIcon, SparkleIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useRef, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { greenMaterialApi } from "#gateway/client/api/greenMaterialApi.ts";
import type { Background, BackgroundOrigin } from "#gateway/protocol/calls/greenMaterial.ts";
import { CropDialog } from "#pages/greenMaterial/CropDialog.tsx";
import type { MaterialStore } from "#pages/greenMaterial/materialStore.ts";
import { uploadPicture } from "#pages/greenMaterial/uploadPicture.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { recordGreenAigcClick } from "#renderer/base/usageRecords.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
import { FileChooser } from "#renderer/ui/FileChooser.tsx";
import { RefreshButton } from "#renderer/ui/RefreshButton.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";
import { greenMaterial } from "#windows/greenMaterial.ts";

import css from "#pages/greenMaterial/GreenMaterial.module.css";

const logged = clickLog("green-material");
const workbench = workbenchOf(greenMaterial);
const tracker = componentTracker("GREEN_MATERIAL");
const LARGEST = 10 * 1024 * 1024;

const tabs: readonly [origin: BackgroundOrigin, text: string, id: string][] = [
  ["", "全部", "app__quanBu"],
  ["custom", "自定义上传", "app__ziDingYiShangChuan"],
  ["ai", "AI素材", "app__aISuCai"],
];

/** What is being cut: a new picture, or one that is changed. */
interface Edit {
  readonly picture: File;
  readonly material?: Background;
}

/** Pictures for behind the host, to be used and to be brought along. */
export const GreenMaterial = observer(function GreenMaterial({ store }: { store: MaterialStore }) {
  const { typeChoice } = store;
  const [scene, setScene] = useState("");
  const [edit, setEdit] = useState<Edit>();
  useEffect(() => {
    void workbench.opened.then(({ titleName = "" }) => setScene(titleName));
    void store.load();
  }, [store]);
  useEffect(() => tracker.sendOther({ eventId: "LIST", type: typeChoice }), [typeChoice]);

  const begin = (picture: File | null, material?: Background) => {
    if (!picture) return;
    if (picture.size > LARGEST) toast.error("上传的文件大小不能超过10MB");
    else if (!picture.type.includes("image")) toast.error("上传的文件类型不支持");
    else setEdit({ picture, ...(material && { material }) });
  };
  const change = async (material: Background) => {
    try {
      const picture = await (await fetch(material.url)).blob();
      const name = material.url.split("/").at(-1) || "二次裁剪图片.png";
      begin(new File([picture], name, { type: picture.type }), material);
    } catch (error) {
      rendererLogger.error("[green-material]picture", material.url, error);
      toast.error("素材更新失败，请重试");
    }
  };

  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
  const isOwn = typeChoice === "custom";
  return (
    <WindowFrame title="背景素材库" subTitle={scene.replace(/^-/, "")}>
      <div className={css.head}>
        <Tabs
          variant="words"
          className="grow"
          value={typeChoice || "all"}
          onChange={(next) => store.changeTabType(next === "all" ? "" : (next as BackgroundOrigin))}
        >
          <Tabs.List>
            {tabs.map(([origin, text, id]) => (
              <Tabs.Tab key={id} value={origin || "all"} {...logged(id)}>
                {text}
              </Tabs.Tab>
            ))}
          </Tabs.List>
        </Tabs>
        {typeChoice === "ai" && (
          <Button
            size="xs"
            leftSection={<SparkleIcon size={16} />}
            onClick={() => openExternal(`${platform}/restful/index/green-screen/pc/home`)}
            {...logged("app__material-tab-generate")}
          >
            AI生成
          </Button>
        )}
        <RefreshButton onClick={() => void store.refresh()} logged={logged("app__shuaXin")} />
      </div>
      <Fetched
        from={store}
        ghosts={
          <Ghosts count={8} className={css.list}>
            <GhostBlock ratio={9 / 16} />
          </Ghosts>
        }
        empty={
          !isOwn && (
            <Empty sign={ImageIcon}>
              暂无内容
              <br />
              请您上传或者AI生成第一个素材后重试~
            </Empty>
          )
        }
      >
        {(list) => (
          <div className={css.list}>
            {isOwn && (
              <FileChooser accept="image/*" onChange={begin}>
                {(props) => (
                  <UnstyledButton
                    {...props}
                    className={css.upload}
                    {...logged("CropUpload__Upload")}
                  >
                    <PlusIcon size={24} />
                    上传
                  </UnstyledButton>
                )}
              </FileChooser>
            )}
            {list.map((material) => (
              <Tile
                key={material.id}
                material={material}
                isMarked={isOfService(material) && !list.every(isOfService)}
                onEdit={() => void change(material)}
              />
            ))}
            {store.hasMore && <LoadMore key={list.length} store={store} />}
          </div>
        )}
      </Fetched>
      {edit && (
        <CropDialog
          picture={edit.picture}
          name={edit.material?.title ?? edit.picture.name}
          onSave={async (part, name) => {
            if (await keep(part, name, edit.material)) await store.load();
          }}
          onClose={() => setEdit(undefined)}
        />
      )}
    </WindowFrame>
  );
});

/** Whether the library has it now. */
async function keep(part: File, title: string, material?: Background): Promise<boolean> {
  let url: string;
  try {
    url = await uploadPicture(part);
  } catch (error) {
    toast.error(error instanceof Error ? error.message : "上传失败");
    return false;
  }
  try {
    const kept = material
      ? await greenMaterialApi.updateMaterial({ ...material, url, title })
      : await greenMaterialApi.createMaterial({ title, url, sourceType: "custom" });
    toast.success(material ? "素材更新成功" : "素材已上传");
    tracker.sendClk({ eventId: material ? "UPDATE" : "CREATE", materialId: kept.id });
    return true;
  } catch {
    toast.error(material ? "素材更新失败，请重试" : "素材上传失败，请重试");
    return false;
  }
}

async function use(material: Background): Promise<void> {
  if (!(await canLoad(material.url))) {
    toast.error("绿幕背景加载失败，请重试");
    return;
  }
  workbench.say(IpcChannel.EVENT_GREEN_BG, material);
  toast.success("绿幕背景应用成功");
  const liveId = textOf(localStore.get(StoreKey.CURRENT_LIVE_ID));
  recordGreenAigcClick({ type: material.type, pictureUrl: material.url, liveId });
  tracker.sendClk({ eventId: "APPLY", materialId: material.id });
}

/** The one in the list may be there from before the line was cut. */
const canLoad = (url: string): Promise<boolean> =>
  fetch(url, { cache: "no-store" }).then(
    async ({ ok, body }) => {
      await body?.cancel();
      return ok;
    },
    () => false,
  );

const isOfService = ({ generateSource }: Background) => generateSource === "system";

function Tile(props: {
  material: Background;
  /** Where every tile would have the mark it says nothing. */
  isMarked: boolean;
  onEdit(): void;
}) {
  const { material, isMarked, onEdit } = props;
  return (
    <figure className={css.tile}>
      <div style={{ backgroundImage: `url(${JSON.stringify(material.url)})` }}>
        {isMarked && <Badge>官方推荐</Badge>}
        <footer>
          {!isOfService(material) && (
            <Button size="xs" onClick={onEdit}>
              编辑
            </Button>
          )}
          <Button
            size="xs"
            onClick={() => void use(material)}
            {...logged("MaterialList__shiYong", "使用")}
          >
            使用
          </Button>
        </footer>
      </div>
      <figcaption>
        <Cut>{material.title}</Cut>
      </figcaption>
    </figure>
  );
}

const LoadMore = observer(function LoadMore({ store }: { store: MaterialStore }) {
  const place = useRef<HTMLDivElement>(null);
  const { failure, loadMore } = store;
  useEffect(() => {
    const watch = new IntersectionObserver(([entry]) => entry?.isIntersecting && loadMore(), {
      threshold: 0.95,
    });
    if (place.current) watch.observe(place.current);
    return () => watch.disconnect();
  }, [loadMore]);
  return (
    <div ref={place} className={`${css.wide} label`}>
      {failure ? <Button onClick={loadMore}>重试</Button> : "正在加载中..."}
    </div>
  );
});
