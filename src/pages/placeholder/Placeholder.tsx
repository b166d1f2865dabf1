import { WindowType } from "#common/windows/windowType.ts";
import { NotYet } from "#renderer/ui/NotYet.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

/** As the windows will be called; the others have no way to them yet. */
const names: Partial<Record<WindowType, string>> = {
  [WindowType.VOLCONTROL_DETAIL]: "混音器",
  [WindowType.TRANSFORM_EDITOR]: "元素编辑变换",
  [WindowType.FILTER_EDIT]: "滤镜",
  [WindowType.ROOM_STATUS_DETAIL]: "直播间状态",
  [WindowType.AI_COPILOT]: "直播智能助手",
  [WindowType.AUDIO_PLAYOUT]: "语音播报",
  [WindowType.ATMOSPHERE_AUDIO_MATERIAL]: "氛围音效",
};

/** Stands in every window whose own page is not built yet, and says so. */
export function Placeholder() {
  const page = location.pathname.slice(1).replace(/\.html$/, "") as WindowType;
  return (
    <WindowFrame title={names[page] ?? ""} enableMaxmize>
      <NotYet name={names[page] ?? "此功能"} />
    </WindowFrame>
  );
}
