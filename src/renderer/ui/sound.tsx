import { UnstyledButton } from "@mantine/core";
import {
  MicrophoneIcon,
  MicrophoneSlashIcon,
  SpeakerHighIcon,
  SpeakerSlashIcon,
  WarningIcon,
} from "@phosphor-icons/react";

import type { clickLog } from "#renderer/ui/clickLog.ts";
import { Tip } from "#renderer/ui/Tip.tsx";

import css from "#renderer/ui/sound.module.css";

const SIGNS = {
  microphone: { heard: MicrophoneIcon, muted: MicrophoneSlashIcon },
  desktop: { heard: SpeakerHighIcon, muted: SpeakerSlashIcon },
} as const;

export const NO_MICROPHONE = "目前未检测到您的麦克风输入，请检查麦克风设备和相关线路";

/** Mute button and level in one: the button fills with sound. */
export function SoundButton({
  mark,
  ...props
}: {
  kind: keyof typeof SIGNS;
  label: string;
  /** 0 to 10. */
  level: number;
  muted?: boolean;
  /** A microphone that should be heard and is not there. */
  lost?: boolean;
  /** Viewers miss it now. */
  alarming?: boolean;
  large?: boolean;
  disabled?: boolean;
  onClick?(): void;
  /** Of `clickLog`. */
  mark?: ReturnType<ReturnType<typeof clickLog>>;
}) {
  const Sign = SIGNS[props.kind][props.muted ? "muted" : "heard"];
  const isMissed = !!props.lost && !props.muted;
  return (
    <Tip label={NO_MICROPHONE} disabled={!isMissed}>
      <UnstyledButton
        className={css.sound}
        aria-label={props.label}
        aria-pressed={!!props.muted}
        data-muted={props.muted || undefined}
        data-lost={isMissed || undefined}
        data-alarming={(isMissed && props.alarming) || undefined}
        data-large={props.large || undefined}
        style={{ "--level": `${props.muted ? 0 : props.level * 10}%` }}
        disabled={props.disabled ?? false}
        onClick={props.onClick}
        {...mark}
      >
        <Sign size={props.large ? 26 : 20} weight="fill" />
        {isMissed && <WarningIcon size={props.large ? 16 : 12} weight="fill" />}
      </UnstyledButton>
    </Tip>
  );
}

/** Level of one sound, 0 to 1: lit up to the highest value held by the engine. */
export function Meter({ peak, muted }: { peak: number; muted?: boolean }) {
  const shown = muted ? 0 : peak;
  return (
    <div className={css.meter} style={{ "--peak": `${shown * 100}%` }}>
      {shown > 0 && <i />}
    </div>
  );
}
