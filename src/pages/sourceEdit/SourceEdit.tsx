import { observer } from "mobx-react-lite";
import { type ComponentType, type ReactNode, useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import {
  sourceEditorHead,
  type HostSourceType,
  isCameraType,
  isHostSource,
} from "#common/sourceKinds.ts";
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
import { MediaEventBus } from "#renderer/base/buses.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

const editors: Readonly<Record<HostSourceType, ComponentType>> = {
  [SourceType.CAMERA]: CameraEditor,
  [SourceType.MOBILE_CAMERA]: CameraEditor,
  [SourceType.SLIDERSHOW]: SliderEditor,
  [SourceType.VLC_VIDEO]: SliderEditor,
  [SourceType.TIMER]: TimerSourceV2Edit,
  [SourceType.TEXT]: RichTextEditor,
  [SourceType.IMAGE]: SettingsForm,
  [SourceType.MEDIA]: SettingsForm,
  [SourceType.DECKLINK]: SettingsForm,
  [SourceType.WINDOW_CAPTURE]: SettingsForm,
  [SourceType.DESKTOP_CAPTURE]: SettingsForm,
  [SourceType.GAME_CAPTURE]: SettingsForm,
};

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
  const { title, size } = sourceEditorHead(sourceType);
  const Panel = isHostSource(sourceType) ? editors[sourceType] : SettingsForm;
  useEffect(() => {
    if (size) tellMain(IpcChannel.CHANGE_WINDOW_SIZE, size);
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
  if (!isCameraType(type)) return { subTitle: name };
  return {
    subTitle: <span id={CAMERA_SOURCE_PANEL_SUB_TITLE_ID}>{name}</span>,
    suffix: <span id={CAMERA_SOURCE_PANEL_HEADER_SUFFIX_ID} />,
  };
}
