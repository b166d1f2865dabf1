/*
 * Puts up to two words into the status bar: a microphone fault that lasts and the newest tip held
 * by statusTip. Both are worked out afresh on each render, and the component keeps no state of its
 * own. What each tip is about is compared, so that one matter is not told twice.
 */
import { InfoIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { TipLevel } from "#common/exceptions.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { type ShownTip, statusTip } from "#streaming/diagnostics/duringLiveTips.ts";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { StatusWord } from "#streaming/diagnostics/StatusWord.tsx";
import { Matter } from "#streaming/sdk/matters.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { streamWords } from "#streaming/state/streamWords.ts";
import { RoomStatusDetailTab } from "#windows/roomStatus.ts";

const mark = clickLog("streaming")("during-live-detect__room-status-exception-tip__handleClickTip");
const READ_AFTER = 1000;
/** Viewers may hear music all the same. */
const NO_VOICE: ShownTip = { text: "麦克风没有声音", level: TipLevel.WARN, about: Matter.VOICE };

/** In the status bar: a fault that lasts, for as long as it does, and the newest exception. */
export const StatusTip = observer(function StatusTip() {
  const isMissed = volumeControls.isMicrophoneMissed;
  const lasting = isMissed && !onAir.isSeen ? NO_VOICE : undefined;
  // on the air it is said above the microphone
  const isSaid = streamWords().voice !== undefined;
  // The matter the host already hears of. With NO_VOICE up, a shown tip about Matter.VOICE is
  // dropped; a tip that names no matter stays, which is why undefined is tested apart from this
  // comparison.
  const told = isSaid ? Matter.VOICE : lasting?.about;
  const { shown } = statusTip;
  return (
    <>
      {lasting && <Word tip={lasting} onClick={openMixer} />}
      {shown && (shown.about === undefined || shown.about !== told) && (
        <Word
          tip={shown}
          onClick={() => {
            // The tip goes READ_AFTER milliseconds after the click. The lasting word has no such
            // call: it goes when its cause does.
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
