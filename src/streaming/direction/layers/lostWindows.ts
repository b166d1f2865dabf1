import { reaction } from "mobx";

import { isSource } from "#common/sourceKinds.ts";
import { itemsOf, outputScene, sceneOf, type Uuid } from "#platform/media/programme/programme.ts";
import { type Loss, noFacts } from "#platform/media/programme/running.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { programme, running } from "#streaming/sdk/programme.ts";

/** On the element itself, and in a notice. */
export const lossWords: Readonly<Record<Loss, { sign: string; notice: string }>> = {
  closed: {
    sign: "窗口或显示器已关闭",
    notice: "共享的窗口或显示器已关闭或无法识别，请重新选择",
  },
  refused: {
    sign: "未共享，点击重新选择",
    notice: "共享已取消或停止，请在元素设置中重新选择",
  },
  impossible: {
    sign: "当前桌面无法共享",
    notice: "当前桌面不支持共享，请检查 xdg-desktop-portal",
  },
};

const NOTICE = "lost window";

/** Why a window or a screen is not to be had; nothing while it is. */
export function lossOf(source: Uuid): Loss | undefined {
  const { isLost, loss = "closed" } = running().sources[source] ?? noFacts;
  return isLost ? loss : undefined;
}

/** Says so for as long as viewers or the host miss a window or a screen that should be seen. Returns what ends it. */
export function tellOfLostWindows(): () => void {
  return reaction(
    () => {
      const now = programme();
      const scenes = [outputScene(now), sceneOf(now, now.currentScene)];
      return scenes
        .flatMap((scene) => (scene ? itemsOf(scene) : []))
        .filter(({ source, visible }) => visible && isSource(now.sources[source]?.type, "screen"))
        .map(({ source }) => lossOf(source))
        .find(Boolean);
    },
    (loss) => {
      if (loss) toast.warning(lossWords[loss].notice, { seconds: 0, key: NOTICE });
      else toast.close(NOTICE);
    },
    { fireImmediately: true },
  );
}
