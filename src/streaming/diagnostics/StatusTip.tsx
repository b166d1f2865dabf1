import { UnstyledButton } from "@mantine/core";
import { InfoIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { TipLevel } from "#common/exceptions.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { statusTip } from "#streaming/diagnostics/duringLiveTips.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { RoomStatusDetailTab } from "#windows/roomStatus.ts";

const mark = clickLog("streaming")("during-live-detect__room-status-exception-tip__handleClickTip");
const READ_AFTER = 1000;

/** The newest exception, in the status bar. */
export const StatusTip = observer(function StatusTip() {
  const { shown } = statusTip;
  if (!shown) return null;
  const isError = shown.level === TipLevel.ERROR;
  const Sign = isError ? WarningCircleIcon : InfoIcon;
  return (
    <UnstyledButton
      {...mark}
      role="status"
      c={isError ? "var(--danger)" : "var(--warn)"}
      onClick={() => {
        openRoomStatus(RoomStatusDetailTab.DETECT);
        statusTip.hideIn(READ_AFTER);
      }}
    >
      <Sign size={18} weight="fill" />
      {shown.text}
    </UnstyledButton>
  );
});
