/*
 * Shows a strip of controls that changes with the mode and the selected source. PreviewControls
 * decides which parts are mounted: the recording clock, the director's transition, the snapshot
 * tool, or the player or slide buttons of a source. The clock counts in the shared timepoint
 * store, while the transition and the snapshot keep their inputs locally and lose them when they
 * are unmounted.
 */
import { Button, Select } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { ShortcutActionId } from "#common/shortcuts.ts";
import { isSource } from "#common/sourceKinds.ts";
import { formatRunningTime } from "#renderer/base/formats.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { NumberField } from "#renderer/ui/NumberField.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { isValidMediaSource } from "#streaming/direction/localFiles/validMedia.ts";
import { controlLog } from "#streaming/preview/controlLog.ts";
import { snapshotTool } from "#streaming/preview/shortcuts/hiddenSequences.ts";
import { SlideTransition } from "#streaming/preview/SlideTransition.tsx";
import { VideoPlayer } from "#streaming/preview/VideoPlayer.tsx";
import { keyOf } from "#streaming/state/boundKeys.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

import css from "#streaming/preview/Preview.module.css";

/** In tenths of a second up to one, then in halves up to five. */
const DURATIONS = [...Array(11).keys()]
  .map((tenth) => tenth * 100)
  .concat([...Array(8).keys()].map((half) => 1500 + half * 500));

/** Under the pictures: what the selected source or the director needs now. */
export const PreviewControls = observer(function PreviewControls() {
  const { streaming } = useStore();
  // The source's uuid serves as key below, so selecting another source mounts a fresh player or
  // slide control rather than carrying over the position and play state of the last one.
  const { isInDirectorMode, selectedSource: source } = streaming;
  return (
    <div className={css.controls} id="preview-control-container">
      <RecordingClock />
      {isInDirectorMode && <Transition />}
      {!isInDirectorMode && snapshotTool.showSnapshotConfig && <Snapshot />}
      {source && isValidMediaSource(source) && <VideoPlayer key={source.uuid} source={source} />}
      {source && isSource(source.type, "slides") && (
        <SlideTransition key={source.uuid} source={source} />
      )}
    </div>
  );
});

const RecordingClock = observer(function RecordingClock() {
  const { timepointStore } = useStore();
  const seconds = timepointStore.timepointSeconds;
  // A negative count means that no recording runs; 0 is already a running clock.
  const isRunning = seconds >= 0;
  // Depends on isRunning and not on the seconds, so one interval serves the whole recording
  // instead of being rebuilt every second.
  useEffect(() => {
    if (!isRunning) return undefined;
    const tick = setInterval(() => {
      // Read from the store at each tick, as the seconds of the render would be stale. The check
      // keeps a late tick from turning -1 into 0 and so starting the clock again.
      const now = timepointStore.timepointSeconds;
      if (now >= 0) timepointStore.setTimepointSeconds(now + 1);
    }, 1000);
    return () => clearInterval(tick);
  }, [isRunning, timepointStore]);
  // Stands after the effect, so the seconds go on counting while the clock is hidden off air.
  if (!isRunning || !onAir.isSeen) return null;
  return (
    <span className="label">
      直播讲解录制中 <b>{formatRunningTime(seconds * 1000)}</b>
    </span>
  );
});

const Transition = observer(function Transition() {
  // Kept as text because Select works with strings, and turned into a number for the engine. The
  // value is in milliseconds: "1500" is shown as 1.5s. A cleared choice comes as null and falls
  // back to "0".
  const [duration, setDuration] = useState("0");
  return (
    <>
      <span className="label">切屏效果</span>
      <Select
        w={84}
        aria-label="切屏效果"
        placeholder="请选择"
        data={DURATIONS.map((time) => ({
          value: String(time),
          label: `${(time / 1000).toFixed(1)}s`,
        }))}
        value={duration}
        onChange={(value) => setDuration(value ?? "0")}
        {...controlLog("preview-control-config")}
      />
      <Button
        variant={onAir.isSeen ? "filled" : "default"}
        onClick={() => startedEngine().executeDirectorTransition({ duration: Number(duration) })}
        rightSection={
          <span className={css.key}>{keyOf(ShortcutActionId.executeDirectorTransition)}</span>
        }
        aria-label="同步至直播画面"
        {...controlLog("tongBuZhiZhiBoHuaMian", "同步至直播画面")}
      >
        同步至直播画面
      </Button>
    </>
  );
});

function Snapshot() {
  const { streaming } = useStore();
  const [width, setWidth] = useState(720);
  const [height, setHeight] = useState(1280);
  const take = () => {
    // Without an open display this is undefined, which ends in the same error message as a
    // snapshot without a path.
    const picture = streaming.displayPreview?.doSnapshot(width, height);
    rendererLogger.info("doSnapshotOfDisplay", picture);
    if (picture?.image_path) toast.success(picture.image_path);
    else toast.error("截图失败，请重试");
  };
  // Shared by both fields, so width and height keep the same limits of 1 to 4096.
  const range = { min: 1, max: 4096, w: 84 };
  return (
    <>
      <span className="label">宽</span>
      <NumberField {...range} aria-label="宽" value={width} onChange={setWidth} />
      <span className="label">高</span>
      <NumberField {...range} aria-label="高" value={height} onChange={setHeight} />
      <Button onClick={take} {...controlLog("jieTu", "截图")}>
        截图
      </Button>
    </>
  );
}
