import { useEffect, useState } from "react";

import { WindowType } from "#common/windows/windowType.ts";
import { type MountArguments, mountArguments } from "#renderer/base/mountArguments.ts";
import waiting from "#renderer/ui/art/waiting.svg";
import { Empty } from "#renderer/ui/Empty.tsx";
import { NotYet } from "#renderer/ui/NotYet.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

/** As the windows will be called; the others have no way to them yet. */
const names: Partial<Record<WindowType, string>> = {
  [WindowType.GLOBAL_STREAM_SETTING]: "直播设置",
  [WindowType.VOLCONTROL_DETAIL]: "混音器",
  [WindowType.TRANSFORM_EDITOR]: "元素编辑变换",
  [WindowType.FILTER_EDIT]: "滤镜",
  [WindowType.ROOM_STATUS_DETAIL]: "直播间状态",
  [WindowType.SHORTCUT_SETTING]: "快捷键设置",
  [WindowType.ABOUT]: "关于",
  [WindowType.AI_COPILOT]: "直播智能助手",
  [WindowType.GREEM_MATERIAL]: "装修素材",
  [WindowType.LIVE_RECORDER]: "快捷录制",
  [WindowType.AUDIO_PLAYOUT]: "语音播报",
  [WindowType.ATMOSPHERE_AUDIO_MATERIAL]: "氛围音效",
  [WindowType.CLIENT_UPDATER]: "更新",
};

/** Stands in every window whose own page is not built yet, and says so. */
export function Placeholder() {
  const page = location.pathname.slice(1).replace(/\.html$/, "") as WindowType;
  const [pageData, setPageData] = useState<MountArguments["pageData"]>({});
  useEffect(() => {
    void mountArguments.then((given) => setPageData(given.pageData));
  }, []);
  return (
    <WindowFrame title={names[page] ?? ""} enableMaxmize>
      {page === WindowType.CLIENT_UPDATER ? (
        <Empty picture={<img src={waiting} alt="" width={96} />}>
          当前版本已停用，请安装新版本{newVersion(pageData)}后再开播
        </Empty>
      ) : (
        <NotYet name={names[page] ?? "此功能"} />
      )}
    </WindowFrame>
  );
}

/** The program cannot install it by itself. */
function newVersion({ latestVersionInfo }: MountArguments["pageData"]): string {
  const { version } = Object(latestVersionInfo) as { version?: unknown };
  return typeof version === "string" ? ` ${version} ` : "";
}
