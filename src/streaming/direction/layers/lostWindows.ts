import { reaction } from "mobx";

import { isSource } from "#common/sourceKinds.ts";
import { itemsOf, outputScene, sceneOf } from "#platform/media/programme/programme.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { programme, running } from "#streaming/sdk/programme.ts";

const LOST = "共享的窗口或显示器已关闭或无法识别，请重新选择";

/** Says so for as long as viewers or the host miss a window or a screen that should be seen. Returns what ends it. */
export function tellOfLostWindows(): () => void {
  return reaction(
    () => {
      const now = programme();
      const scenes = [outputScene(now), sceneOf(now, now.currentScene)];
      return scenes
        .flatMap((scene) => (scene ? itemsOf(scene) : []))
        .filter(({ source, visible }) => visible && isSource(now.sources[source]?.type, "screen"))
        .some(({ source }) => running().sources[source]?.isLost);
    },
    (isLost) => (isLost ? toast.warning(LOST, { seconds: 0 }) : toast.close(LOST)),
    { fireImmediately: true },
  );
}
