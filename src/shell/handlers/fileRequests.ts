import { mkdir, rm } from "node:fs/promises";
import { join } from "node:path";

import { uniq } from "lodash-es";
import { nanoid } from "nanoid";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { IsvEntityStatus, IsvSource } from "#common/live.ts";
import { GET_ASSETS } from "#common/runtimeAssets.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, textOf, withoutQueries } from "#common/text.ts";
import type { DesktopWindow, Sender } from "#platform/desktop/main/contract.ts";
import { showInFileManager } from "#platform/system/fileManager.ts";
import { copyImageToSize, makeProductVerifyImage } from "#services/pictures.ts";
import { unpackInto } from "#services/resourceDownloader.ts";
import type { HandlerSurroundings } from "#shell/handlers/handlerSurroundings.ts";
import type { MainAnswers } from "#shell/messages/answerPages.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import { openExternalUrl } from "#shell/windows/externalAddress.ts";

const tag = "[ipc main handler]";

/** Folders, files, pictures, downloads and the system's browser for pages. */
export function fileAnswers(around: HandlerSurroundings) {
  const { desktop, windows, log, folders, stores, resourceDownloader, logCollector } = around;
  const { runtimeAssets, support } = around;
  const chooseFolder = async (channel: string, { window: over }: Sender, title = "") => {
    const folder = await desktop.chooseFolder({ title, over });
    log.info(tag, channel, folder);
    return folder === undefined ? undefined : [folder];
  };

  return {
    [IpcChannel.SELECT_LOCAL_DIRECTORY]: (_, sender) =>
      chooseFolder("SELECT_LOCAL_DIRECTORY", sender, "选择本地录制地址"),
    [IpcChannel.CHOICE_TARGET_DIR_PATH_BY_DIALOG]: ({ event }, sender) =>
      event === WindowEvent.SCENE_CHOICE_TARGET_DIR_PATH
        ? chooseFolder("CHOICE_TARGET_DIR_PATH_BY_DIALOG", sender)
        : undefined,
    [IpcChannel.OPEN_URL_EXTERNAL]({ url }) {
      log.info(tag, IpcChannel.OPEN_URL_EXTERNAL, withoutQueries(url));
      void openExternalUrl(windows.around, url);
    },
    [IpcChannel.SHOW_ITEM_IN_FOLDER]({ path }) {
      log.info(tag, IpcChannel.SHOW_ITEM_IN_FOLDER);
      showInFileManager(path).catch((error: unknown) =>
        log.error(tag, IpcChannel.SHOW_ITEM_IN_FOLDER, error),
      );
    },

    async [IpcChannel.EVENT_SLIDER_IMAGE_COPY](request) {
      log.info(tag, "EVENT_SLIDER_IMAGE_COPY", JSON.stringify(request));
      const { targets: paths } = request;
      const size = { width: Math.round(request.width), height: Math.round(request.height) };
      if (!(size.width > 0 && size.height > 0)) return paths;
      const copies = await Promise.all(
        paths.map((path) =>
          copyImageToSize(path, size, folders.temp).catch((error: unknown) => {
            log.error("[slider]copyImageToSize", path, error);
            return path; // shown as it is
          }),
        ),
      );
      log.info("[slider]translatedPaths", copies);
      // either name leads to the other
      const pairs = paths.flatMap((path, index) => {
        const copy = copies[index]!;
        return copy === path ? [] : [[path, copy] as const, [copy, path] as const];
      });
      const known = stores.tempFileStore.get(StoreKey.LOCAL_COPY_FILES);
      stores.tempFileStore.set(StoreKey.LOCAL_COPY_FILES, {
        ...known,
        ...Object.fromEntries(pairs),
      });
      return copies;
    },
    async [IpcChannel.EVENT_MAKE_PRODUCT_VERIFY_IMAGE]({ images }) {
      const output = join(folders.temp, `${nanoid()}.png`);
      log.info("[product verify]makeProductVerifyImage", output);
      try {
        await makeProductVerifyImage(images, output);
        return output;
      } catch (error) {
        log.error("[product verify]makeProductVerifyImage", error);
        return undefined; // the page goes on without the picture
      }
    },

    async [IpcChannel.UPLOAD_SDK_LOG](_, { window }) {
      const url = await logCollector.upload();
      log.info(tag, IpcChannel.UPLOAD_SDK_LOG, url);
      if (url) tellPage(window, IpcChannel.UPLOAD_SDK_LOG_DONE, { url });
    },
    [IpcChannel.START_DOWNLOAD_FILE]({ url, fileName = "" }) {
      const wish = withoutQueries(JSON.stringify(url));
      log.info(tag, IpcChannel.START_DOWNLOAD_FILE, wish, fileName);
      void resourceDownloader.downloadFiles([url].flat());
    },
    [IpcChannel.DOWNLOAD_FILE]([request], { window }) {
      log.info(tag, IpcChannel.DOWNLOAD_FILE);
      const owner = window ?? windows.getCurrentWin();
      if (owner) void downloadInto(around, owner, request);
    },
    [IpcChannel.EVENT_DOWNLOAD_TASK]: ([message], { window }) =>
      support.hearDownloadTask(message, window),
    [GET_ASSETS]: (options) => runtimeAssets.queryAssets(options),
  } satisfies MainAnswers;
}

/** A download whose folder the host chooses; hosted partner pages follow it in their window. */
async function downloadInto(
  { desktop, log, stores }: HandlerSurroundings,
  owner: DesktopWindow,
  request: Readonly<Record<string, unknown>>,
): Promise<void> {
  const { file, url, filename, needProgress, source, extra } = request;
  const tell = (status: IsvEntityStatus) => {
    const { entityId } = fieldsOf(extra);
    if (source)
      tellPage(owner, IpcChannel.UPDATE_ISV_ENTITY_STATUS, { payload: { entityId, status } });
  };
  tell(IsvEntityStatus.DOWNLOADING);
  try {
    const chosen = await desktop.chooseFolder({ title: "选择下载目录", over: owner });
    if (chosen === undefined) {
      tell(IsvEntityStatus.UNDOWNLOAD);
      return;
    }
    const folder = source ? join(chosen, packageName(fieldsOf(extra))) : chosen;
    await mkdir(folder, { recursive: true });
    const savePath = await desktop.download({
      address: String(file || url),
      folder,
      ...(typeof filename === "string" && { fileName: filename }),
      from: owner,
      ...(String(needProgress) === "true" && {
        onProgress: (transferredBytes: number, totalBytes: number) =>
          tellPage(owner, IpcChannel.DOWNLOAD_FILE_PROGRESS, {
            percent: totalBytes > 0 ? transferredBytes / totalBytes : 0,
            transferredBytes,
            totalBytes,
            downloadArgs: request,
          }),
      }),
    });
    // what a page of the service brings along is an archive: it is unpacked among its own files only
    if (source) {
      await unpackInto(folder, savePath);
      await rm(savePath);
    }
    if (source === IsvSource.GAME) {
      const known = stores.downloaderStore.get(StoreKey.GAME_FOLDERS) ?? [];
      stores.downloaderStore.set(StoreKey.GAME_FOLDERS, uniq([...known, folder]));
    }
    const status = IsvEntityStatus.DOWNLOADED;
    tellPage(owner, IpcChannel.DOWNLOAD_FILE_DONE, {
      savePath,
      source,
      extra: source ? { ...fieldsOf(extra), path: savePath, status } : extra,
    });
  } catch (error) {
    log.error(`${tag} download error`, error);
    tell(IsvEntityStatus.UNDOWNLOAD);
    tellPage(owner, IpcChannel.DOWNLOAD_FILE_DONE, { source, extra });
  }
}

/** The page names the program; its folder bears that name where it is a plain one. */
function packageName({ appName, entityId }: Readonly<Record<string, unknown>>): string {
  const name = [appName, entityId].map(textOf).find((text) => /^[^/\\.][^/\\]*$/.test(text));
  return name ?? "download";
}
