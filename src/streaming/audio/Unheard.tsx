import { UnstyledButton } from "@mantine/core";
import { observer } from "mobx-react-lite";

import { DEFAULT_MICROPHONE } from "#platform/media/programme/programme.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { streamWords } from "#streaming/state/streamWords.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";

import css from "#streaming/audio/Unheard.module.css";

/** As there is room: above the microphone's button, or in one row. */
export type UnheardForm = "tall" | "row" | "short";

const words = {
  lost: { text: "没声音", help: "音频控制", act: openMixer },
  muted: {
    text: "已静音",
    help: "取消静音",
    act: () => volumeControls.toggleMuted([DEFAULT_MICROPHONE], false),
  },
} as const;

/** On the air, for as long as nobody hears the host: he looks at his picture, and would talk for an hour. */
export const Unheard = observer(function Unheard({ form }: { form: UnheardForm }) {
  const { voice: why, viewers } = streamWords();
  if (!why) return null;
  const { text, help, act } = words[why];
  const isLocked = why === "muted" && !violationStore.allows(ControlledPermission.VOLUME_CHANGE);
  return (
    <div
      className={css.unheard}
      role="alert"
      data-muted={why === "muted" || undefined}
      data-form={form}
      data-over-preview
    >
      <b>{text}</b>
      {form !== "short" && <span>{viewers}听不到您的声音</span>}
      <UnstyledButton disabled={isLocked} onClick={act}>
        {help}
      </UnstyledButton>
    </div>
  );
});
