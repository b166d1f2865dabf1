import { Slider } from "@mantine/core";
import { PauseIcon, PlayIcon } from "@phosphor-icons/react";

import { formatRunningTime } from "#renderer/base/formats.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";

import css from "#streaming/preview/Preview.module.css";

const logged = clickLog("streaming");

/** Where a video stands, in milliseconds, and the way to another place in it. */
export function VideoSlider(props: {
  source: Source;
  currentTime: number;
  duration: number;
  onSeek(time: number): void;
  /** With a button that plays and pauses. */
  player?: { paused: boolean; toggle(): void };
}) {
  const { source, currentTime, player } = props;
  const seek = (value: number) => {
    const target = Math.round(value / 1000) * 1000;
    rendererLogger.info("[VideoPlayer]onVideoSeek", value, target);
    props.onSeek(target);
    source.MediaSetTime(target);
  };
  const [label, action] = player?.paused
    ? (["播放", "onVideoPlay"] as const)
    : (["暂停", "onVideoPause"] as const);
  return (
    <div className={css.player} {...logged("PureVideoSlider__player-board")}>
      {player && (
        <IconButton
          icon={player.paused ? PlayIcon : PauseIcon}
          label={label}
          size="sm"
          onClick={player.toggle}
          {...logged(`PureVideoSlider__player-action__${action}`, action, label)}
        />
      )}
      <Slider
        className="grow"
        thumbLabel="进度"
        label={null}
        min={0}
        max={Math.max(props.duration, 1000)}
        step={1000}
        value={currentTime}
        onChange={seek}
      />
      <span className="label">
        {formatRunningTime(currentTime)} / {formatRunningTime(props.duration)}
      </span>
    </div>
  );
}
