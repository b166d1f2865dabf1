import { Anchor, Button, Progress } from "@mantine/core";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import parcel from "#pages/clientUpdater/parcel.svg";
import { askMain, tellMain } from "#renderer/base/mainProcess.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { closeThis, openWindow } from "#renderer/base/otherWindows.ts";
import { useContainerWindow } from "#renderer/base/pageSurroundings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { clientUpdater } from "#windows/clientUpdater.ts";

import css from "#pages/clientUpdater/ClientUpdater.module.css";

const logged = clickLog(WindowType.CLIENT_UPDATER);
const { opened } = workbenchOf(clientUpdater);

/** What is new, and the way to it. While the program brings the new version the host sees how far it is. */
export function ClientUpdater() {
  const [{ forceUpdate = false, latestVersionInfo: latest = {} }, setGiven] = useState<
    Awaited<typeof opened>
  >({});
  const [isWished, setWished] = useState(false);
  useEffect(() => {
    void opened.then(setGiven);
  }, []);
  const { version = "", changeLog = "", path } = latest;

  const [installer] = useStoreValue(localStore, StoreKey.LOCAL_INSTALLER_VERSION_INFO);
  const isThere = version !== "" && installer?.version === version;
  const isInstalling = isWished && isThere;
  useEffect(() => {
    if (!isInstalling) return;
    rendererLogger.info("[ClientUpdater]downloadVersionInfo", version);
    void install().then((isInstalled) => {
      if (isInstalled) return; // the program ends, and comes again as the new one
      toast.error("安装失败，请重试");
      setWished(false);
    });
  }, [isInstalling, version]);

  return (
    <div className="window">
      <CommonHeader type={WindowType.CLIENT_UPDATER} updateVersion={version} />
      <main className={css.notes}>
        <h1>{version} 版本功能更新说明</h1>
        <img src={parcel} alt="" />
        <div>
          {changeLog.split(/\r\n|\r|\n/).map((line, index) => (
            // oxlint-disable-next-line react/no-array-index-key -- lines may repeat and never move
            <p key={index}>{line}</p>
          ))}
        </div>
      </main>
      {isWished && !isThere ? (
        <Download />
      ) : (
        <footer className={css.foot}>
          {forceUpdate ? (
            <Button
              disabled={isInstalling}
              onClick={exit}
              {...logged("app__tuiChu", "tuiChu", "退出")}
            >
              退出
            </Button>
          ) : (
            <NotNow disabled={isInstalling} />
          )}
          {path ? (
            <Button
              variant="filled"
              onClick={() => openExternal(path)}
              {...logged("app__liJiXiaZai", "liJiXiaZai", "立即下载")}
            >
              立即下载
            </Button>
          ) : (
            <Button
              variant="filled"
              loading={isInstalling}
              onClick={() => setWished(true)}
              {...logged("app__liJiGengXin", "liJiGengXin", "立即更新")}
            >
              立即更新
            </Button>
          )}
        </footer>
      )}
    </div>
  );
}

const OFFICIAL_SITE = `${settings.updateAddress}/api/open/download?${new URLSearchParams({
  appCode: "com.quistal.orvessa.liveconsole",
  platform: "win32",
  arch: "x64",
  format: "exe",
}).toString()}`;
const megabytes = (bytes = 0) => `${Math.round(bytes / 1024 / 1024)}MB`;

function Download() {
  const [progress] = useStoreValue(localStore, StoreKey.LOCAL_UPDATE_PROGRESS_INFO);
  return (
    <>
      <section className={css.progress}>
        <Progress value={progress?.percent ?? 0} size={6} aria-label="下载进度" />
        <span>正在下载...</span>
        <b>{`${megabytes(progress?.transferred)}/${megabytes(progress?.total)}`}</b>
      </section>
      <footer className={css.foot}>
        <span className="label">
          若下载出错，点击前往
          <Anchor
            component="button"
            size="xs"
            onClick={() => openExternal(OFFICIAL_SITE)}
            {...logged("app__guanWang", "guanWang", "官网")}
          >
            官网
          </Anchor>
          下载
        </span>
        <NotNow />
      </footer>
    </>
  );
}

function NotNow({ disabled = false }: { disabled?: boolean }) {
  return (
    <Button
      disabled={disabled}
      onClick={openWorkbench}
      {...logged("app__zanBuGengXin", "zanBuGengXin", "暂不更新")}
    >
      暂不更新
    </Button>
  );
}

async function install(): Promise<boolean> {
  try {
    return await askMain(IpcChannel.VERSION_UPDATE_ACTION);
  } catch (error) {
    rendererLogger.error("[ClientUpdater]install", error);
    return false;
  }
}

function openWorkbench(): void {
  rendererLogger.info("[ClientUpdater]handleNotUpdate");
  openWindow({ type: useContainerWindow ? WindowType.STREAMING_CONTAINER : WindowType.STREAMING });
}

function exit(): void {
  rendererLogger.info("[ClientUpdater]handleExitApp");
  closeThis();
  tellMain(IpcChannel.APP_EXIT);
}
