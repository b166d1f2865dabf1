import { useEffect } from "react";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { TimerSourceForm } from "#pages/sourceEdit/timer/TimerSourceForm.tsx";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { showLivePictures } from "#platform/media/client/livePictures.ts";
import { useContainerWindow } from "#renderer/base/pageSurroundings.ts";
import { Notice } from "#renderer/ui/Notice.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";

import css from "#pages/sourceEdit/timer/timer.module.css";

/** In the container window the workbench cannot draw into others. */
const hasPicture = !useContainerWindow;

/** A timer's settings beside the scene that it runs in. */
export function TimerSourceV2Edit() {
  const { sourceId, sceneId } = useSourceEdit().page;
  useEffect(() => {
    componentTracker("TimerSourceV2Edit").sendPV();
    if (!hasPicture) return undefined;
    const endPictures = showLivePictures();
    workbench.say(WindowEvent.CREATE_TIMERSOURCE_DISPLAY, { sourceId });
    const close = () =>
      workbench.say(IpcChannel.EVENT_PROJECTION_PAGE_CLOSED, {
        webContentId: workbench.ownId,
        id: sceneId,
        type: ProjectionKind.SCENE,
        mapId: sourceId,
      });
    addEventListener("pagehide", close);
    return () => {
      removeEventListener("pagehide", close);
      close();
      endPictures();
    };
  }, [sourceId, sceneId]);

  return (
    <div className={css.panel} data-wide={!hasPicture || undefined}>
      <div className={css.tip}>
        <Notice>辅助文案请前往 添加元素-素材中心-文本 创建</Notice>
      </div>
      <TimerSourceForm />
    </div>
  );
}
