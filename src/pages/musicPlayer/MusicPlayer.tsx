import { Button, Progress } from "@mantine/core";
import {
  MusicNoteIcon,
  MusicNotesIcon,
  PlayIcon,
  PlusIcon,
  SkipBackIcon,
  SkipForwardIcon,
  StopIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import type { Piece } from "#common/sound.ts";
import { Playlist, workbench } from "#pages/musicPlayer/playlist.ts";
import { formatRunningTime } from "#renderer/base/formats.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { FileChooser } from "#renderer/ui/FileChooser.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";

import css from "#pages/musicPlayer/MusicPlayer.module.css";

const logged = clickLog("audio-player");

/** The host's own music for the live. */
export const MusicPlayer = observer(function MusicPlayer() {
  const [list] = useState(() => new Playlist());
  useEffect(() => {
    componentTracker("AudioPlayer").sendPV();
    return workbench.on(list.heard);
  }, [list]);

  const remove = async (piece: Piece) => {
    const answer = await confirm({
      content: "确定删除么？",
      okText: "删除",
      showCancel: true,
      cancelText: "取消",
      danger: true,
    });
    if (answer === DialogResult.confirm) list.remove(piece);
  };
  return (
    <WindowFrame title="音乐播放">
      <Board list={list} piece={list.playing} />
      <header className={css.head}>
        <h2>播放列表</h2>
        <FileChooser
          accept="audio/*"
          multiple
          inputProps={logged("app__line_292", "line_292")}
          onChange={(files) => {
            if (files.length > 0) void list.add(files);
          }}
        >
          {(button) => (
            <Button
              {...button}
              size="xs"
              variant="subtle"
              loading={list.isLoading}
              leftSection={<PlusIcon size={16} weight="bold" />}
              {...logged("app__tianJiaYinYue", "tianJiaYinYue", "添加音乐")}
            >
              添加音乐
            </Button>
          )}
        </FileChooser>
      </header>
      {list.pieces.length === 0 && <Empty sign={MusicNotesIcon}>暂无音乐</Empty>}
      <ul className={css.list} hidden={list.pieces.length === 0}>
        {list.pieces.map((piece) => (
          <li
            key={piece.url}
            data-selected={piece.url === list.current || undefined}
            onDoubleClick={() => list.play(piece)}
          >
            {piece.url === list.current && list.isPlaying ? <Bars /> : <MusicNoteIcon size={18} />}
            <Cut className="grow">{piece.name}</Cut>
            <IconButton
              icon={PlayIcon}
              label="播放"
              onClick={() => list.play(piece)}
              {...logged("app__boFang", "boFang", "播放")}
            />
            <IconButton
              icon={TrashIcon}
              label="删除"
              onClick={() => void remove(piece)}
              {...logged("app__shanChu", "shanChu", "删除")}
            />
          </li>
        ))}
      </ul>
    </WindowFrame>
  );
});

const Board = observer(function Board({
  list,
  piece,
}: {
  list: Playlist;
  /** Its place is there before there is anything to play. */
  piece: Piece | undefined;
}) {
  const { length = 0 } = piece ?? {};
  const share = length > 0 ? Math.min(1, list.seconds / length) : 0;
  const first = list.pieces[0];
  return (
    <section className={css.board} aria-label="正在播放">
      <strong className="cut" data-none={piece ? undefined : true}>
        {piece?.name ?? "未播放"}
      </strong>
      <div className={css.time}>
        <span>{formatRunningTime(1000 * list.seconds)}</span>
        <Progress value={Math.round(100 * share)} size={6} className="grow" />
        <span>{formatRunningTime(1000 * length)}</span>
      </div>
      <div className={css.keys}>
        <IconButton
          icon={SkipBackIcon}
          label="上一首"
          size="sm"
          on
          disabled={!piece}
          onClick={() => list.skip(-1)}
          {...logged("app__player-action__onPlayPre")}
        />
        <IconButton
          icon={list.isPlaying ? StopIcon : PlayIcon}
          label={list.isPlaying ? "停止" : "播放"}
          size="lg"
          on
          raised
          disabled={!piece && !first}
          onClick={() => {
            if (list.isPlaying) list.stop();
            else list.play(piece ?? first);
          }}
          {...logged("app__player-action")}
        />
        <IconButton
          icon={SkipForwardIcon}
          label="下一首"
          size="sm"
          on
          disabled={!piece}
          onClick={() => list.skip(1)}
          {...logged("app__player-action__onPlayNext")}
        />
      </div>
    </section>
  );
});

/** Plays now. */
function Bars() {
  return (
    <svg
      width="18"
      height="18"
      viewBox="0 0 18 18"
      stroke="currentColor"
      strokeWidth="2.4"
      strokeLinecap="round"
    >
      <path d="M4 14V9M9 14V4M14 14v-7" />
    </svg>
  );
}
