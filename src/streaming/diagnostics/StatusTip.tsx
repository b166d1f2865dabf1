import { InfoIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { TipLevel } from "#common/exceptions.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { type ShownTip, statusTip } from "#streaming/diagnostics/duringLiveTips.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { StatusWord } from "#streaming/diagnostics/StatusWord.tsx";
import { RoomStatusDetailTab } from "#windows/roomStatus.ts";

const mark = clickLog("streaming")("during-live-detect__room-status-exception-tip__handleClickTip");
const READ_AFTER = 1000;
const NO_SOUND: ShownTip = { text: "没有声音", level: TipLevel.WARN };

/** In the status bar: a fault that lasts, for as long as it does, and the newest exception. */
export const StatusTip = observer(function StatusTip() {
  const lasting = volumeControls.isMicrophoneMissed ? NO_SOUND : undefined;
  const { shown } = statusTip;
  return (
    <>
      {lasting && <Word tip={lasting} onClick={openMixer} />}
      {shown && shown.text !== lasting?.text && (
        <Word
          tip={shown}
          onClick={() => {
            openRoomStatus(RoomStatusDetailTab.DETECT);
            statusTip.hideIn(READ_AFTER);
          }}
        />
      )}
    </>
  );
});

function Word({ tip: { text, level }, onClick }: { tip: ShownTip; onClick(): void }) {
  const isError = level === TipLevel.ERROR;
  const Sign = isError ? WarningCircleIcon : InfoIcon;
  return (
    <StatusWord
      {...mark}
      role="status"
      c={isError ? "var(--danger)" : "var(--warn)"}
      sign={<Sign size={18} weight="fill" />}
      text={text}
      onClick={onClick}
    />
  );
}
