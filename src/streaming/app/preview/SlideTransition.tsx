/*
 * Draws the page buttons, the play button and the page counter for a slide show or a video
 * carousel. Clicks go straight to the source's bridge, while the page shown comes back through the
 * position callback, so the index and total follow the player and not the clicks. The paused flag
 * is kept here: it is read from the player once, then changed by the buttons and by a MediaStart
 * event.
 */
import { Button } from "@mantine/core";
import { useEffect, useState } from "react";

import { AdjustMode } from "#common/adjustMode.ts";
import { MediaPlayState } from "#common/mediaPlayState.ts";
import { MediaStateEvent } from "#common/mediaStateEvent.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sourceType.ts";
import type { Source } from "#engine/models/source.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/**
 * Both callbacks are registered under this key, and the cleanup removes them by the same key
 * together with their type.
 */
const KEY = "SET_MEDIA_POS_CALL_BACK_SLIDE_TRANSITION";

interface Slides {
  files?: { value: string }[];
  playlist?: { value: string }[];
  loop?: boolean;
  slide_mode?: string;
}

/** Turns the pages of a selected slide show or video carousel. */
export function SlideTransition({ source }: { source: Source }) {
  const isCarousel = source.type === SourceType.VLC_VIDEO;
  const settings = (safeJsonParse(source.getSettings()) ?? {}) as Slides;
  // An existing files list wins even when it is empty; playlist is read only when files is absent.
  const files = settings.files ?? settings.playlist ?? [];
  const [paused, setPaused] = useState(
    () => source.bridge.MediaGetState() !== MediaPlayState.PLAYING,
  );
  // Until the first position callback arrives, the settings stand in: three files give page 1 of
  // 3.
  const [{ index, total }, setPage] = useState({ index: 0, total: files.length });

  useEffect(() => {
    rendererLogger.info("[SlideTransition]Init", source.name);
    source.SetMediaStateCallBack(
      ({ method }: { method?: string }) => {
        if (method === MediaStateEvent.MediaStart) setPaused(false);
      },
      { key: KEY },
    );
    source.SetMediaPosCallBack(
      (text: string) => {
        const at = safeJsonParse(text) as { index: number; total: number } | undefined;
        // Unreadable text is passed over, so the last known page stays.
        if (at) setPage({ index: at.index, total: at.total });
      },
      { key: KEY },
    );
    return () => {
      rendererLogger.info("[SlideTransition]Uninit", source.name);
      source.UnsetMediaCallBack(source.bridge.GetUuidForNativeCallback(), [
        { key: KEY, type: NativeCallbackType.INPUT_MEDIA },
        { key: KEY, type: NativeCallbackType.INPUT_MEDIA_POS },
      ]);
    };
  }, [source]);

  // Comes after the hooks, since React needs them to run in the same order on each render. Either
  // a player total or a list of files is enough to show the buttons.
  if (total === 0 && files.length === 0) return null;
  const { bridge } = source;
  // Wraps a bridge call for a button. Turning or restarting also marks the source as playing, so
  // the play button then offers a pause.
  const turn = (go: () => unknown) => () => {
    go();
    setPaused(false);
  };
  const play = () => {
    if (paused) bridge.MediaPlay();
    else bridge.MediaPause();
    setPaused(!paused);
  };
  const [previous, next] = isCarousel ? ["上一个", "下一个"] : ["上一张", "下一张"];
  // Without a loop the ends are closed: with 3 pages, previous is disabled at index 0 and next at
  // index 2. With a loop both stay enabled.
  const isFixed = !settings.loop;
  // A slide show that is not in automatic mode gets no play button, while a carousel has one
  // regardless of slide_mode.
  const canPlay = isCarousel || settings.slide_mode === AdjustMode.MODE_AUTO;
  return (
    <>
      <span className="label">{isCarousel ? titleOf(files[index]?.value) : "幻灯片播放"}</span>
      <Button
        size="xs"
        disabled={isFixed && index <= 0}
        onClick={turn(() => bridge.MediaPrevious())}
      >
        {previous}
      </Button>
      <Button
        size="xs"
        disabled={isFixed && index >= total - 1}
        onClick={turn(() => bridge.MediaNext())}
      >
        {next}
      </Button>
      <Button size="xs" onClick={turn(() => bridge.MediaRestart())}>
        重新播放
      </Button>
      {canPlay && (
        <Button size="xs" onClick={play}>
          {paused ? "播放" : "暂停"}
        </Button>
      )}
      <span className="label">
        ({index + 1}/{total})
      </span>
    </>
  );
}

/** The file's name, its middle left out when it is long. */
function titleOf(path: string | undefined): string {
  // Splits on both kinds of slash. A missing path, or one that ends in a slash, leaves no name and
  // gives the general title. "holiday-video.mp4" has 17 characters and becomes "hol...mp4"; a name
  // of 10 characters stays whole.
  const name = path?.split(/[\\/]/).at(-1);
  if (!name) return "视频轮播";
  return name.length > 10 ? `${name.slice(0, 3)}...${name.slice(-3)}` : name;
}
