/*
 * Gives a selected slide show or video carousel its buttons for turning, restarting and pausing.
 * The clicks command the source directly and update the local state at once; two callbacks from
 * the engine then correct that state, one for start and end, one for the position. A carousel adds
 * a title, a slider and a play button, while a slide show gets the play button in automatic mode
 * only. Clicks and the first showing are reported to the tracker.
 */
import { Button } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { AdjustMode, MediaPlayState, MediaStateEvent } from "#common/media.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { SourceType } from "#common/sources.ts";
import type { MediaPlace } from "#platform/media/protocol.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { MEDIA_CALLBACK_KEY } from "#renderer/base/tables/stream.ts";
import { ExceptionEvent } from "#renderer/base/tables/trackedEvents.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { VideoSlider } from "#streaming/preview/VideoSlider.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import { componentTracker } from "#telemetry/componentTracker.ts";

import css from "#streaming/preview/Preview.module.css";

/**
 * Names this component's callbacks on the source. Setting and unsetting must use the same key, or
 * the callbacks would outlive the component.
 */
const key = MEDIA_CALLBACK_KEY.SET_MEDIA_POS_CALL_BACK_SLIDE_TRANSITION;
const logged = clickLog("streaming");

interface Slides {
  files?: { value: string }[];
  playlist?: { value: string }[];
  loop?: boolean;
  slide_mode?: string;
}

/** Turns the pages of a selected slide show or video carousel. */
export const SlideTransition = observer(function SlideTransition({ source }: { source: Source }) {
  const isCarousel = source.type === SourceType.VLC_VIDEO;
  const settings = source.settings as Slides;
  // The two kinds keep their entries under different names; with neither present the list is empty
  // and nothing is shown.
  const files = settings.files ?? settings.playlist ?? [];
  // The engine is asked once, on mounting. From then on the events and the buttons keep this up to
  // date.
  const [paused, setPaused] = useState(() => source.MediaGetState() !== MediaPlayState.PLAYING);
  // of a carousel in milliseconds
  const [{ index, total, pos, duration }, setPosition] = useState<MediaPlace>({
    index: 0,
    total: files.length,
    pos: 0,
    duration: 0,
  });

  const trackerName = isCarousel ? "VideoSlideTransition" : "SlideTransition";
  const report = (buttonName: string) =>
    componentTracker(trackerName).sendClk({
      eventId: ExceptionEvent.SLIDE_CONTROL,
      buttonName,
      version: 1,
    });

  // Bound to the source, so its callbacks are removed before those of another are set.
  useEffect(() => {
    rendererLogger.info("[SlideTransition]Init", source.name);
    source.SetMediaStateCallBack(
      ({ method }: { method?: string }) => {
        rendererLogger.info("[SlideTransition]SetMediaStateCallBack", method);
        if (method === MediaStateEvent.MediaStart) setPaused(false);
        // Of the remaining events only the end matters: it moves the position to the full
        // duration, so the slider rests at its right end.
        if (method !== MediaStateEvent.MediaEnd) return;
        setPaused(true); // the button begins anew
        setPosition((last) => ({ ...last, pos: last.duration }));
      },
      { key },
    );
    source.SetMediaPosCallBack(
      (text: string) => {
        // The engine sends JSON text that may hold just some of the fields. They are laid over the
        // last ones: {"pos": 3000} moves the time and keeps index and total. Text that yields
        // nothing is ignored.
        const at = safeJsonParse(text) as Partial<MediaPlace> | undefined;
        if (at) setPosition((last) => ({ ...last, ...at }));
      },
      { key },
    );
    return () => {
      rendererLogger.info("[SlideTransition]Uninit", source.name);
      source.UnsetMediaCallBack(source.bridge.GetUuidForNativeCallback(), [
        { key, type: NativeCallbackType.INPUT_MEDIA },
        { key, type: NativeCallbackType.INPUT_MEDIA_POS },
      ]);
    };
  }, [source]);

  // Either count is enough, since total comes from the engine after the start and can differ from
  // the settings.
  const isShown = total > 0 || files.length > 0;
  useEffect(() => {
    if (isShown) componentTracker(trackerName).sendPV();
  }, [isShown, trackerName]);

  // Has to stay below all hooks, because React needs them in the same number and order at every
  // render.
  if (!isShown) return null;
  // Makes a click handler: the engine turns first, then the state shows playing from 0. The index
  // is left alone, as the engine's position callback brings the new one.
  const turn = (go: () => void, buttonName: string) => () => {
    go();
    setPaused(false);
    setPosition((last) => ({ ...last, pos: 0 }));
    report(buttonName);
  };
  const toggle = () => {
    rendererLogger.info(paused ? "[SlideTransition]Play" : "[SlideTransition]Pause");
    if (paused) source.MediaPlay();
    else source.MediaPause();
    // paused keeps its old value until the next render, so the report below still names what the
    // click did: "play" if it was paused.
    setPaused(!paused);
    report(paused ? "play" : "pause");
  };
  const [previous, next] = isCarousel ? ["上一个", "下一个"] : ["上一张", "下一张"];
  const play = (
    <Button size="xs" onClick={toggle} {...logAs(paused ? "boFang" : "zanTing")}>
      {paused ? "播放" : "暂停"}
    </Button>
  );
  // Without loop the ends are closed. With three entries, previous is disabled at index 0 and next
  // at index 2; the counter adds one, so index 0 reads (1/3).
  return (
    <div className={css.board}>
      <span className="label">{isCarousel ? titleOf(files[index]?.value) : "幻灯片播放"}</span>
      {isCarousel && (
        <VideoSlider
          source={source}
          currentTime={pos}
          duration={duration}
          onSeek={(time) => setPosition((last) => ({ ...last, pos: time }))}
        />
      )}
      {isCarousel && play}
      <Button
        size="xs"
        disabled={!settings.loop && index <= 0}
        onClick={turn(() => source.MediaPrevious(), "previous")}
        {...logAs("shangYi")}
      >
        {previous}
      </Button>
      <Button
        size="xs"
        disabled={!settings.loop && index >= total - 1}
        onClick={turn(() => source.MediaNext(), "next")}
        {...logAs("xiaYi")}
      >
        {next}
      </Button>
      <Button
        size="xs"
        onClick={turn(() => source.MediaRestart(), "restart")}
        {...logAs("chongXinBoFang")}
      >
        重新播放
      </Button>
      {!isCarousel && settings.slide_mode === AdjustMode.MODE_AUTO && play}
      <span className="label">
        ({index + 1}/{total})
      </span>
    </div>
  );
});

const logAs = (id: string) => logged(`SlideTransition__${id}`, id);

/** The file's name, its middle left out when it is long. */
function titleOf(path: string | undefined): string {
  // Splits at both kinds of slash, so Windows paths work too. No path, or one that ends in a
  // slash, leaves no name and gets the general title.
  const name = path?.split(/[\\/]/).at(-1);
  if (!name) return "视频轮播";
  // Up to ten characters stay whole; "holiday_trip.mp4" becomes "hol...mp4".
  return name.length > 10 ? `${name.slice(0, 3)}...${name.slice(-3)}` : name;
}
