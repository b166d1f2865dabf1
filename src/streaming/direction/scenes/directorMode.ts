import { isEqual } from "lodash-es";

import { DialogResult } from "#common/dialogResult.ts";
import { SourceFrameStage } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import {
  type Item,
  type Scene as SceneRecord,
  sceneOf,
} from "#platform/media/programme/programme.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm, DialogTitleIcon } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { showScene } from "#streaming/direction/scenes/scenes.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import { programme } from "#streaming/sdk/programme.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** Between the mode in which viewers see every change at once and the one in which the host shows them. */
export async function switchDirectorMode(): Promise<void> {
  const { streaming } = rootStore();
  const { isInDirectorMode: wasOn } = streaming;
  rendererLogger.info(`View_FuncUse_DirectorMode_${!wasOn}`);
  if (startedEngine().LinkMicIsInRoom()) {
    toast.warning("连麦中，不能切换导播模式");
    return;
  }
  if (wasOn) {
    const answer = await confirm({
      title: "是否确认关闭导播模式",
      titleIcon: DialogTitleIcon.INFO,
      content: "切换至普通模式后，预览画面将会同步到当前场景下的直播画面，是否继续切换",
      height: -1,
      okText: "确认",
      showCancel: true,
      cancelText: "取消",
      closable: false,
      showFooterRight: true,
    });
    if (answer !== DialogResult.confirm) return;
    startedEngine().executeDirectorTransition({ duration: 0 });
  }
  streaming.toggleDirectorMode();
}

/**
 * Without a question: viewers go on with the picture that they have, and what the host was preparing waits
 * in its own scene.
 */
export function leaveDirectorMode(): void {
  const { streaming, audioSourceStore } = rootStore();
  const streamSdk = startedEngine();
  if (programme().output)
    showScene(() => {
      const seen = sceneOnAir(streamSdk);
      if (seen) streamSdk.setCurrentScene(seen);
      else streamSdk.copyScene(streamSdk.getOutputScene(), audioSourceStore);
    });
  streaming.toggleDirectorMode();
}

/** The host's scene that viewers have; nothing when he has changed it since. */
function sceneOnAir({ scenes }: StreamSdk): Scene | undefined {
  const all = scenes.flatMap((scene) => scene.getSourceListFlat());
  const sounds = new Set(all.filter(({ goesAlong }) => goesAlong).map(({ uuid }) => uuid));
  const layersOf = (scene: SceneRecord | undefined) =>
    scene?.items.filter(({ source }) => !sounds.has(source)).map(unselected);
  const seen = layersOf(programme().output);
  return scenes.find(({ uuid }) => isEqual(layersOf(sceneOf(programme(), uuid)), seen));
}

const unselected = ({ members, ...item }: Item): Item => ({
  ...item,
  selected: false,
  ...(members && { members: members.map(unselected) }),
});

interface SourceWarning {
  source_name?: string;
  process_type?: number;
  source_id?: string;
}

/** For each new engine. */
export function followDirection(streamSdk: StreamSdk): void {
  streamSdk.bridge.SetTransitionStopedCallback((name: string) => {
    // the host may be at work on another scene by now, and stays there
    rendererLogger.info("[director]SetTransitionStopedCallback", name);
  });
  if (!isSameString(localStore.get(StoreKey.ENABLE_SOURCE_WARN_TIPS), true)) return;
  streamSdk.bridge.SetSourceWarnCallbackInfo((text: string) => {
    rendererLogger.info("[director]SetSourceWarnCallbackInfo", text);
    const tip = tipFor(safeJsonParse(text) ?? {});
    if (tip) toast.error(tip);
  });
}

function tipFor({ source_name: name = "", process_type: stage, source_id: type }: SourceWarning) {
  const isCollecting = stage === SourceFrameStage.SOURCE_COLLECT;
  if (type === "qstbeauty_pyxo_filter" || (type === "dshow_input" && !isCollecting))
    return undefined;
  return isCollecting
    ? `检测到当前${name}元素因为采集帧率不足造成卡顿，建议重新插拔、更换摄像头设备或更新驱动`
    : `检测到当前${name}元素文件可能会造成卡顿，建议删除`;
}
