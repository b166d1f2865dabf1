import { totalmem } from "node:os";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { processorName } from "#platform/system/machine.ts";
import { tellPage } from "#shell/messages/tellPage.ts";
import { placeOf } from "#shell/windows/createWindow.ts";
import type { WindowManager } from "#shell/windows/windowManager.ts";
import type { PageData } from "#shell/windows/windowTable.ts";

/** Windows whose page is shown in a window that was prepared ahead. */
export const SHARED_SUB_PAGE_TYPES: readonly WindowType[] = [WindowType.SHARED_PAGE_MODAL];

/** One hidden window is always loaded for the next page; one page at a time is shown. */
export class SharedPageHost {
  readonly #manager: WindowManager;
  #next: DesktopWindow | undefined;
  #isReady = false;
  #shown: DesktopWindow | undefined;

  constructor(manager: WindowManager) {
    this.#manager = manager;
  }

  /** The first call after the start only prepares a window. */
  load(type: WindowType, data: PageData): void {
    this.#manager.around.log.info("[SharedPage] load ", type);
    const host = this.#next;
    if (!host || host.isDestroyed) {
      this.#prepare();
      return;
    }
    if (!this.#isReady || (this.#shown && !this.#shown.isDestroyed)) return;
    const place = placeOf(this.#manager, type, data);
    if (place) host.setBounds(place);
    host.show();
    this.#shown = host;
    tellPage(host, IpcChannel.SHARED_CHILD_WINDOW_ONMOUNT, {
      childWindowType: type,
      pageData: {
        parentWindowId: this.#manager.getWinByType(WindowType.STREAMING)?.id,
        ...data,
        cpuName: processorName(),
        totalMemory: totalmem(),
      },
      interactiveStartTime: Date.now(),
      webContentId: host.id,
    });
    this.#prepare();
  }

  close(): void {
    this.#manager.around.log.info("[SharedPage]closeSharedPage");
    this.#shown?.destroy();
    this.#shown = undefined;
  }

  #prepare(): void {
    this.#manager.around.log.info("[SharedPage]createSharedPageModalWindow");
    this.#next = this.#manager.createWindow(WindowType.SHARED_PAGE_MODAL);
    this.#next?.once("ready-to-show", () => {
      this.#isReady = true;
    });
  }
}
