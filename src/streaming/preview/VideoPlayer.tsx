import { useEffect, useState } from "react";

import { MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { VideoSlider } from "#streaming/preview/VideoSlider.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";

/** Its own, so that closing the player leaves the source's other listeners alone. */
const KEY = "VIDEO_PLAYER";

/** The host has been told; only with the button he tries it again. */
const hasFailed = ({ mediaState }: Source) => mediaState === MediaPlayState.ERROR;

/** Plays a selected video, and shows where it stands. */
export function VideoPlayer({ source }: { source: Source }) {
  const [paused, setPaused] = useState(source.isCleared || hasFailed(source));
  const [{ currentTime, duration }, setPosition] = useState({ currentTime: 0, duration: 0 });

  useEffect(() => {
    rendererLogger.info("[VideoPlayer]Init", source.name);
    source.SetMediaStateCallBack(
      ({ method }: { method?: string }) => {
        rendererLogger.info("[VideoPlayer]SetMediaStateCallBack", method);
        if (method === MediaStateEvent.MediaStart) setPaused(false);
        if (method === MediaStateEvent.MediaPause || method === MediaStateEvent.MediaError)
          setPaused(true);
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
        setPosition({ currentTime: now, duration: whole });
      },
      { key: KEY },
    );
    // one that is over would cover the host because he has selected it, perhaps to take it out
    if (!source.isCleared && !hasFailed(source)) source.MediaPlay();
    return () => {
      rendererLogger.info("[VideoPlayer]Uninit", source.name);
      source.UnsetMediaCallBack(source.bridge.GetUuidForNativeCallback(), [
        { key: KEY, type: NativeCallbackType.INPUT_MEDIA },
        { key: KEY, type: NativeCallbackType.INPUT_MEDIA_POS },
      ]);
    };
  }, [source]);

  const toggle = () => {
    rendererLogger.info(paused ? "[VideoPlayer]onVideoPlay" : "[VideoPlayer]onVideoPause");
    if (paused) source.MediaPlay();
    else source.MediaPause();
    setPaused(!paused);
  };
  return (
    <VideoSlider
      source={source}
      currentTime={currentTime}
      duration={duration}
      onSeek={(time) => setPosition((last) => ({ ...last, currentTime: time }))}
      player={{ paused, toggle }}
    />
  );
}
