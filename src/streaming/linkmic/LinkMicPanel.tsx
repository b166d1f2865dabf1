import { Loader } from "@mantine/core";
import {
  MicrophoneIcon,
  MicrophoneSlashIcon,
  PhoneXIcon,
  ProjectorScreenIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { LinkMicType } from "#common/linkmic.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { Unheard } from "#streaming/audio/Unheard.tsx";
import { Control } from "#streaming/linkmic/Control.tsx";
import { rowOfSeat } from "#streaming/linkmic/guestScene.ts";
import {
  doLinkmicProjection,
  leaveRoom,
  toggleMuteMyself,
} from "#streaming/linkmic/memberActions.ts";
import { PkStatusBar } from "#streaming/linkmic/PkStatusBar.tsx";
import { InviteButton, KickButton, MuteButton } from "#streaming/linkmic/SeatButtons.tsx";
import type { LinkmicPeer } from "#streaming/state/linkmicStore.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { streamWords } from "#streaming/state/streamWords.ts";

import css from "#streaming/linkmic/Linkmic.module.css";

/** One other host or a room of several, with a contest of two above them. */
export const LinkMicPanel = observer(function LinkMicPanel() {
  const { linkmic } = useStore();
  const { linkmicType: type, linkmicPeersInfo, seats, isForSeveral } = linkmic;
  const isContest = type === LinkMicType.BB_PK;
  const isHeard = linkmic.multiLinkmicLocalVoiceEnabled;
  return (
    <>
      {isContest && <PkStatusBar />}
      <ul className={css.seats} data-single={!isForSeveral || undefined}>
        {Array.from({ length: seats }, (_, index) => (
          <li key={index} style={{ gridRow: rowOfSeat(index) + 1 }} data-over-preview>
            <Seat seat={linkmicPeersInfo[index]} index={index} />
          </li>
        ))}
      </ul>
      <div className={css.controls} data-over-preview>
        {!isContest && (
          <Control
            icon={isHeard ? MicrophoneIcon : MicrophoneSlashIcon}
            log="LinkMicPanel__maiKeFeng"
            onClick={toggleMuteMyself}
          >
            {`麦克风已${isHeard ? "开" : "关"}${linkmic.isMutedByOther && isMicrophoneOpen() ? `（${streamWords().viewers}仍能听到您）` : ""}`}
          </Control>
        )}
        <Control
          icon={ProjectorScreenIcon}
          log="LinkMicPanel__touPing"
          onClick={doLinkmicProjection}
        >
          投屏
        </Control>
        <Unheard form="short" />
        <Control
          icon={PhoneXIcon}
          log="LinkMicPanel__guaDuan"
          ends
          onClick={() => void leaveRoom()}
        >
          挂断
        </Control>
      </div>
    </>
  );
});

const Seat = observer(function Seat({
  seat,
  index,
}: {
  seat: LinkmicPeer | undefined;
  index: number;
}) {
  const { linkmic } = useStore();
  const { isMultiLinkmicHost: isHost, isForSeveral } = linkmic;
  if (!seat?.info) {
    if (!isHost) return <div className={css.empty}>等待其他人进入</div>;
    return <InviteButton index={index} panel="LinkMicPanel" text="邀请连麦" />;
  }
  const { userId, userNick } = seat.info;
  const kick = isHost && <KickButton seat={seat} index={index} panel="LinkMicPanel" />;
  if (!seat.source)
    return (
      <div className={css.calling}>
        {kick}
        <img src={avatarAddress(userId)} alt="" />
        <span className="cut">{userNick}</span>
        <small>
          <Loader size={16} color="var(--dim)" />
          呼叫中
        </small>
      </div>
    );
  const mayMute = !isForSeveral || isHost;
  return (
    <div className={css.guest} data-muted={seat.muted || undefined}>
      <span className="cut">{userNick}</span>
      {kick}
      <MuteButton seat={seat} index={index} panel="LinkMicPanel" disabled={!mayMute} />
    </div>
  );
});
