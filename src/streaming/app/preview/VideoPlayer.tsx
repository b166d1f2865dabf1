/*
 * Shows a play button, a slider and a clock for a video source, and starts the video when it
 * mounts or gets another source. Player events set the paused flag and the position; clicks and
 * seeks change the same state at once and then, or just before, tell the bridge. Positions are
 * held in milliseconds, so the callback's microseconds are converted on arrival.
 */
import { Slider } from "@mantine/core";
import { PauseIcon, PlayIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { MediaStateEvent } from "#common/mediaStateEvent.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { Source } from "#engine/models/source.ts";
import { formatDuration } from "#renderer/base/formats.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#streaming/app/preview/Preview.module.css";

/** Its own, so that closing the player leaves the source's other listeners alone. */
const KEY = "SET_MEDIA_POS_CALL_BACK_GLOBAL";

/** Where a selected video stands, and the way to another place in it. */
export function VideoPlayer({ source }: { source: Source }) {
  const [paused, setPaused] = useState(false);
  const [{ currentTime, duration }, setPosition] = useState({ currentTime: 0, duration: 0 });

  useEffect(() => {
    rendererLogger.info("[VideoPlayer]Init", source.name);
    // Both callbacks are registered before MediaPlay below, so that the start it brings about
    // finds its listener in place.
    source.SetMediaStateCallBack(
      ({ method }: { method?: string }) => {
        if (method === MediaStateEvent.MediaStart) setPaused(false);
        if (method === MediaStateEvent.MediaPause) setPaused(true);
        // Only the end goes further: the button turns to play and the slider returns to 0, while
        // the duration is kept for the clock.
        if (method !== MediaStateEvent.MediaEnd) return;
        setPaused(true);
        setPosition((last) => ({ ...last, currentTime: 0 }));
      },
      { key: KEY },
    );
    source.SetMediaPosCallBack(
      (text: string) => {
        const at = safeJsonParse(text) as { pos: number; duration: number } | undefined;
        if (!at) return;
        // videos tell microseconds
        const [now, whole] = [Math.round(at.pos / 1000), Math.round(at.duration / 1000)];
        // For example, a pos of 12500000 becomes a currentTime of 12500, which is 12.5 seconds.
        setPosition({ currentTime: now, duration: whole });
      },
      { key: KEY },
    );
    source.bridge.MediaPlay();
    // Runs when the source changes as well as on unmount, so the callbacks of the former source do
    // not write into this state.
    return () => {
      rendererLogger.info("[VideoPlayer]Uninit", source.name);
      source.UnsetMediaCallBack(source.bridge.GetUuidForNativeCallback(), [
        { key: KEY, type: NativeCallbackType.INPUT_MEDIA },
        { key: KEY, type: NativeCallbackType.INPUT_MEDIA_POS },
      ]);
    };
  }, [source]);

  const toggle = () => {
    if (paused) source.bridge.MediaPlay();
    else source.bridge.MediaPause();
    setPaused(!paused);
  };
  const seek = (value: number) => {
    // Seeks go to whole seconds: 12400 becomes 12000 and 12500 becomes 13000.
    const target = Math.round(value / 1000) * 1000;
    rendererLogger.info("[VideoPlayer]onVideoSeek", value, target);
    // Moves the thumb without waiting for the player; the next position callback overwrites this
    // value.
    setPosition((last) => ({ ...last, currentTime: target }));
    source.bridge.MediaSetTime(target);
  };
  // Hiding the source removes only the controls. The effect above has no part in this check, so
  // its callbacks stay registered and the position is current when the source is shown again.
  if (!source.visible) return null;
  // The slider's max is at least 1000, which keeps its range from being empty while the duration
  // is still 0.
  return (
    <div className={css.player}>
      <IconButton
        icon={paused ? PlayIcon : PauseIcon}
        label={paused ? "播放" : "暂停"}
        size="sm"
        onClick={toggle}
      />
      <Slider
        className="grow"
        thumbLabel="进度"
        min={0}
        max={Math.max(duration, 1000)}
        step={1000}
        value={currentTime}
        onChange={seek}
      />
      <span className="label">
        {clock(currentTime)} / {clock(duration)}
      </span>
    </div>
  );
}

function clock(milliseconds: number): string {
  // Rounds down to the second: 125900 gives 125, which is 2 minutes and 5 seconds.
  const whole = Math.floor(milliseconds / 1000);
  return formatDuration({ minutes: Math.floor(whole / 60), seconds: whole % 60 });
}
