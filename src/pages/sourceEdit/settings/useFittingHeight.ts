import { type RefObject, useEffect } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";

/** Of the window; what is longer scrolls. */
const HIGHEST = 430;
/** Below the last row, and below a list that is open. */
const FOOT = 16;

/** The window is as high as the rows in it, and has room for a list while that is open. */
export function useFittingHeight(rows: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const box = rows.current;
    if (!box) return undefined;
    let asked = innerHeight;
    const fit = () => {
      const bottoms = [...box.children].map(
        (row) => row.getBoundingClientRect().bottom + box.scrollTop,
      );
      const field = box.querySelector("[aria-haspopup=listbox][data-expanded]");
      const list = document.querySelector<HTMLElement>(".mantine-Combobox-dropdown");
      if (field && list) bottoms.push(field.getBoundingClientRect().bottom + 8 + list.offsetHeight);
      const height = Math.min(HIGHEST, Math.ceil(Math.max(0, ...bottoms) + FOOT));
      if (height === asked) return;
      asked = height;
      tellMain(IpcChannel.CHANGE_WINDOW_SIZE, { width: innerWidth, height });
    };
    const changes = new MutationObserver(fit);
    changes.observe(document.body, {
      subtree: true,
      childList: true,
      attributeFilter: ["data-expanded"],
    });
    fit();
    return () => changes.disconnect();
  }, [rows]);
}
