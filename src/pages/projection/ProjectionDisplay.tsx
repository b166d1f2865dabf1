import { Loader } from "@mantine/core";
import { debounce } from "lodash-es";
import { useEffect, useState } from "react";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { ProjectionKind, PROJECTION_TITLES } from "#common/windowType.ts";
import { showLivePictures } from "#platform/media/client/livePictures.ts";
import { hearMain } from "#renderer/base/mainProcess.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { projection } from "#windows/projection.ts";

import css from "#pages/projection/ProjectionDisplay.module.css";

const workbench = workbenchOf(projection);

interface Shown {
  readonly id: string;
  readonly type: ProjectionKind;
  readonly name: string;
}

const TOLD_AFTER = 200;

/** A live picture below its name; over the whole screen with F11. */
export function ProjectionDisplay() {
  const [shown, setShown] = useState<Shown>();
  const [isFullScreen, setFullScreen] = useState(false);
  useEffect(() => {
    void workbench.opened.then(({ id = "", type = ProjectionKind.SCENE, name = "" }) =>
      setShown({ id, type, name }),
    );
    return showLivePictures();
  }, []);
  useEffect(
    () =>
      workbench.on({
        [IpcChannel.EVENT_PROJECTION_CHANGE_DATA]: (news) =>
          setShown((before) => (before ? { ...before, name: news.name } : before)),
      }),
    [],
  );
  useEffect(
    () =>
      hearMain(IpcChannel.MESSAGE_FROM_WINDOW, ({ event, payload }) => {
        if (event !== WindowEvent.EVENT_WINDOW_FULLSCREEN) return;
        setFullScreen(payload === true);
        if (payload === true) toast.info("已进入沉浸投屏模式，按ESC键退出", { seconds: 2 });
      }),
    [],
  );
  const { id, type } = shown ?? {};
  useEffect(() => {
    if (id && type) return tellPlace({ webContentId: workbench.ownId, id, type }, isFullScreen);
    return undefined;
  }, [id, type, isFullScreen]);
  useEffect(() => {
    if (!id || !type) return undefined;
    const page = { webContentId: workbench.ownId, id, type };
    workbench.say(IpcChannel.EVENT_PROJECTION_PAGE_OPENED, { ...page, pageSize: pageSize() });
    const close = () => workbench.say(IpcChannel.EVENT_PROJECTION_PAGE_CLOSED, page);
    addEventListener("pagehide", close);
    return () => removeEventListener("pagehide", close);
  }, [id, type]);

  if (!shown) return <Loader m="auto" />;
  return (
    <WindowFrame
      title={shown.name || PROJECTION_TITLES[shown.type]}
      rootClassName={css.window ?? ""}
      className={(isFullScreen ? css.hidden : css.head) ?? ""}
      enableMaxmize
    >
      {null}
    </WindowFrame>
  );
}

const pageSize = () => ({ width: innerWidth, height: innerHeight });

/** The picture keeps to the page's size, also on a screen of another scale. Returns what ends it. */
function tellPlace(
  page: { webContentId: number; id: string; type: ProjectionKind },
  isFullScreen: boolean,
): () => void {
  const tell = debounce(
    () =>
      workbench.say(IpcChannel.EVENT_PROJECTION_PAGE_RESIZE, {
        ...page,
        pageSize: pageSize(),
        dpi: devicePixelRatio,
        isFullScreen,
      }),
    TOLD_AFTER,
  );
  tell();
  addEventListener("resize", tell);
  const ends = [
    hearMain(IpcChannel.WINDOW_SIZE_CHANGED, tell),
    workbench.on({ [IpcChannel.EVENT_PROJECTION_RELAYOUT]: tell }),
  ];
  return () => {
    tell.cancel();
    removeEventListener("resize", tell);
    for (const end of ends) end();
  };
}
