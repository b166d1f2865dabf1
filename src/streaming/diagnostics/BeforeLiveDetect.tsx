import { StethoscopeIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { isSameString } from "#common/text.ts";
import { beforeLiveDetectStore } from "#renderer/base/stores.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { reportEntryClick } from "#streaming/diagnostics/detectReports.ts";
import { statusTip } from "#streaming/diagnostics/duringLiveTips.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { StatusWord } from "#streaming/diagnostics/StatusWord.tsx";
import { onAir } from "#streaming/state/onAir.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { RoomStatusDetailTab } from "#windows/roomStatus.ts";

const marks = clickLog("streaming");

/** The way to an examination of everything, as long as the host is not live. */
export const BeforeLiveDetect = observer(function BeforeLiveDetect() {
  const { exceptionDetect } = useStore();
  const isEnabled = isSameString(exceptionDetect.beforeLiveDetectConfig?.enable, true);
  const showEntry = !onAir.isWanted && isEnabled;
  useEffect(() => {
    beforeLiveDetectStore.set("showEntry", showEntry);
    if (showEntry) statusTip.hide(); // it was about the live that is over
  }, [showEntry]);
  if (!showEntry) return null;
  return (
    <StatusWord
      {...marks("before-live-detect__boQianJianCe", "boQianJianCe", "播前检测")}
      onClick={() => {
        reportEntryClick();
        openRoomStatus(RoomStatusDetailTab.BEFORE_LIVE_DETECT);
      }}
      sign={<StethoscopeIcon size={18} />}
      text="播前检测"
    />
  );
});
