import {
  type Icon,
  MicrophoneIcon,
  MicrophoneSlashIcon,
  PhoneXIcon,
  PlusIcon,
} from "@phosphor-icons/react";
import type { ReactNode } from "react";

import { clickLog } from "#renderer/ui/clickLog.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import {
  askToKick,
  inviteSomeone,
  toggleMuteOtherMember,
} from "#streaming/linkmic/memberActions.ts";
import type { LinkmicPeer } from "#streaming/state/linkmicStore.ts";

import css from "#streaming/linkmic/Linkmic.module.css";

interface SeatProps {
  seat: LinkmicPeer;
  index: number;
  /** By which the page's statistics know the panel. */
  panel: "LinkMicPanel" | "MultiPKPanel";
}

const log = (panel: SeatProps["panel"], id: string, text: string) =>
  clickLog("streaming")(`${panel}__${id}`, id, text);

export function KickButton({ seat, index, panel }: SeatProps) {
  return (
    <IconButton
      className={css.kick}
      icon={PhoneXIcon}
      label="挂断"
      onClick={() => void askToKick(seat, index)}
      {...log(panel, "tiChu", "挂断")}
    />
  );
}

export function MuteButton({ seat, index, panel, disabled }: SeatProps & { disabled?: boolean }) {
  const [sign, label]: [Icon, string] = seat.muted
    ? [MicrophoneSlashIcon, "解除静音"]
    : [MicrophoneIcon, "静音"];
  return (
    <IconButton
      className={css.mute}
      icon={sign}
      label={label}
      on={seat.muted}
      disabled={disabled ?? false}
      onClick={() => toggleMuteOtherMember(seat, index)}
      {...log(panel, "jingYin", label)}
    />
  );
}

/** An empty seat, which the room's host can fill. */
export function InviteButton(props: {
  index: number;
  panel: SeatProps["panel"];
  text: string;
  sign?: ReactNode;
}) {
  const { index, panel, text, sign = <PlusIcon size={24} /> } = props;
  return (
    <button
      type="button"
      className={css.empty}
      onClick={() => inviteSomeone(index)}
      {...log(panel, "yaoQing", text)}
    >
      {sign}
      {text}
    </button>
  );
}
