/*
 * Draws one row for each default device, with a mute button, a live level and a volume slider, and
 * a button to the mixer when there is at least one row. Rows come from volumeControls, and clicks
 * and slider moves go back to it, so the strip keeps no volume of its own. The level is the
 * exception: each row polls it on a timer. When the permission to change volume is withheld,
 * buttons and sliders are disabled, but the mixer can still be opened.
 */
import { Slider } from "@mantine/core";
import { SlidersHorizontalIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState, useSyncExternalStore } from "react";

import { DeviceKind } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSeen, onSeen } from "#platform/desktop/page/seen.ts";
import { DEFAULT_MICROPHONE } from "#platform/media/programme/programme.ts";
import { localStore } from "#renderer/base/stores.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { SoundButton } from "#renderer/ui/sound.tsx";
import { useHeldValue } from "#renderer/ui/useHeldValue.ts";
import { openMixer } from "#streaming/audio/openMixer.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import { streamWords } from "#streaming/state/streamWords.ts";
import { ControlledPermission, violationStore } from "#streaming/state/violationStore.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";

import css from "#streaming/audio/VolumeStrip.module.css";

/**
 * Milliseconds between two looks at a level, so ten a second.
 */
const LEVEL_EVERY = 100;
const logged = clickLog("streaming");

/** The default microphone and the desktop's sound, and the way to the mixer. */
export const VolumeStrip = observer(function VolumeStrip() {
  const isLocked = !violationStore.allows(ControlledPermission.VOLUME_CHANGE);
  const shown = volumeControls.list.filter(({ isDefaultDevice }) => isDefaultDevice);
  return (
    <>
      {shown.map((row) => (
        <Sound key={row.uuid} row={row} isLocked={isLocked} />
      ))}
      {shown.length > 0 && (
        <IconButton
          icon={SlidersHorizontalIcon}
          label="混音器"
          size="lg"
          onClick={openMixer}
          {...logged("mixer__stream-action__openDetailWindow")}
        />
      )}
    </>
  );
});

/** The loudspeaker stands for all that viewers hear beside the microphones: films and music too. */
function levelOf({ uuid, type }: SoundRecord): number {
  // A microphone shows its own level only.
  if (type !== DeviceKind.OUTPUT) return volumeControls.levelOf(uuid);
  // What is muted adds nothing to what viewers hear, and this holds for the loudspeaker itself.
  const heard = volumeControls.list.filter((row) => row.type !== DeviceKind.INPUT && !row.muted);
  // The loudest one counts, not the sum: levels 20 and 35 give 35. The leading 0 keeps an empty
  // list from giving minus infinity.
  return Math.max(0, ...heard.map((row) => volumeControls.levelOf(row.uuid)));
}

const Sound = observer(function Sound({ row, isLocked }: { row: SoundRecord; isLocked: boolean }) {
  const { uuid, muted, name, info } = row;
  const [level, setLevel] = useState(0);
  // Only the default microphone can raise this alarm; other rows show as lost only by their own
  // isLost.
  const isUnheard = uuid === DEFAULT_MICROPHONE && streamWords().voice === "lost";
  const isLookedAt = useSyncExternalStore(onSeen, isSeen);
  useEffect(() => {
    // No timer runs for a muted row or a page that nobody sees. The effect runs again when either
    // changes.
    if (muted || !isLookedAt) return undefined;
    const look = setInterval(() => {
      // Read at each tick and not once, so the setting takes hold within 100 ms without a new
      // timer.
      const isShown = localStore.isOn(StoreKey.ENABLE_ICON_FLUCTUATION);
      setLevel(isShown ? levelOf(row) : 0);
    }, LEVEL_EVERY);
    return () => clearInterval(look);
  }, [row, muted, isLookedAt]);
  // A muted row stands at 0 while its record keeps the real volume, which shows again when the
  // sound is back on. A missing volume also counts as 0.
  const volume = useHeldValue(muted ? 0 : (info.volume ?? 0), (value) =>
    volumeControls.setVolume(uuid, value),
  );
  return (
    <div className={css.sound}>
      <SoundButton
        large
        kind={row.type === DeviceKind.OUTPUT ? "desktop" : "microphone"}
        label={`${name}${muted ? " 取消静音" : " 静音"}`}
        level={level}
        muted={muted}
        lost={row.isLost || isUnheard}
        alarming={isUnheard}
        disabled={isLocked}
        onClick={() => volumeControls.toggleMuted([uuid])}
        mark={logged("volume-control__item-icon")}
      />
      <Slider
        className={css.slider}
        thumbLabel={name}
        min={info.volume_minimum ?? 0}
        max={info.volume_maximum ?? 100}
        disabled={isLocked}
        {...volume}
        {...logged("volume-control__item-info-volume-slider")}
      />
      <b>{Math.round(volume.value)}</b>
    </div>
  );
});
