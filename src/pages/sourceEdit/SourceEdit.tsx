import { observer } from "mobx-react-lite";
import { type ComponentType, type ReactNode, useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { CameraEditor } from "#pages/sourceEdit/camera/CameraEditor.tsx";
import {
  CAMERA_SOURCE_PANEL_HEADER_SUFFIX_ID,
  CAMERA_SOURCE_PANEL_SUB_TITLE_ID,
} from "#pages/sourceEdit/headIds.ts";
import { SettingsForm } from "#pages/sourceEdit/settings/SettingsForm.tsx";
import { SliderEditor } from "#pages/sourceEdit/slides/SliderEditor.tsx";
import { SourceEditContext, type SourceEditStore } from "#pages/sourceEdit/sourceEditStore.ts";
import { historyManager } from "#pages/sourceEdit/text/historyManager.ts";
import { RichTextEditor } from "#pages/sourceEdit/text/TextEditor.tsx";
import { TextHistory } from "#pages/sourceEdit/text/TextHistory.tsx";
import { TimerSourceV2Edit } from "#pages/sourceEdit/timer/TimerPanel.tsx";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

interface Editor {
  title: string;
  Panel: ComponentType;
  /** A window of another size than it was opened with. */
  size?: { width: number; height: number };
}

const camera: Editor = { title: "摄像头设置", Panel: CameraEditor };
const slides = { Panel: SliderEditor, size: { width: 600, height: 500 } };

/** The kinds of source that have an editor of their own. */
const editors: Partial<Record<SourceType, Editor>> = {
  [SourceType.CAMERA]: camera,
  [SourceType.MOBILE_CAMERA]: camera,
  [SourceType.SLIDERSHOW]: { title: "幻灯片设置", ...slides },
  [SourceType.VLC_VIDEO]: { title: "视频轮播", ...slides },
  [SourceType.TIMER]: {
    title: "倒计时设置",
    Panel: TimerSourceV2Edit,
    size: { width: 600, height: 436 },
  },
  [SourceType.TEXT]: {
    title: "文本设置",
    Panel: RichTextEditor,
    size: { width: 570, height: 357 },
  },
};
const plain: Editor = { title: "设置", Panel: SettingsForm };

/** Edits one source of the current scene. The workbench holds it; this window asks and shows. */
export const SourceEdit = observer(function SourceEdit({ store }: { store: SourceEditStore }) {
  const [isHistoryOpen, setHistoryOpen] = useState(false);
  useEffect(() => {
    const ends = [
      workbench.on(store.heard),
      MediaEventBus.on("OPEN_TEXT_HISTORY", () => setHistoryOpen(true)),
      MediaEventBus.on("CLOSE_TEXT_HISTORY", () => setHistoryOpen(false)),
    ];
    addEventListener("pagehide", historyManager.destroy);
    return () => {
      removeEventListener("pagehide", historyManager.destroy);
      for (const end of ends) end();
    };
  }, [store]);

  const { sourceType, titleName } = store.page;
  const { title, Panel, size } = (sourceType !== undefined && editors[sourceType]) || plain;
  useEffect(() => {
    if (size) shell.post(IpcChannel.CHANGE_WINDOW_SIZE, size);
  }, [size]);

  if (isHistoryOpen)
    return (
      <WindowFrame
        title="文本设置/历史记录"
        overrideClose={() => MediaEventBus.emit("CLOSE_TEXT_HISTORY")}
      >
        <TextHistory />
      </WindowFrame>
    );
  return (
    <SourceEditContext value={store}>
      <WindowFrame
        title={title}
        {...headOf(sourceType, titleName.replace(/^-/, ""))}
        onClose={async () => {
          await Promise.allSettled([...store.beforeClose].map((settle) => settle()));
          store.leave();
          return true;
        }}
      >
        <Panel key={store.page.sourceId} />
      </WindowFrame>
    </SourceEditContext>
  );
});

function headOf(
  type: SourceType | undefined,
  name: string,
): { subTitle: ReactNode; suffix?: ReactNode } {
  if (type === undefined || editors[type] !== camera) return { subTitle: name };
  return {
    subTitle: <span id={CAMERA_SOURCE_PANEL_SUB_TITLE_ID}>{name}</span>,
    suffix: <span id={CAMERA_SOURCE_PANEL_HEADER_SUFFIX_ID} />,
  };
}
