import { Progress, UnstyledButton } from "@mantine/core";
import { PauseIcon, PlayIcon, WaveformIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { StoreKey } from "#common/storeKey.ts";
import { SoundBoardStore, workbench } from "#pages/ambientSounds/soundBoardStore.ts";
import { localStore } from "#renderer/base/stores.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/ambientSounds/SoundBoard.module.css";

const logged = clickLog("atmosphere-audio-material");
/** A sound without a length is heard for a moment. */
const A_MOMENT = 0.5;

/** Applause, a gong, laughter: one press and viewers hear it. */
export const SoundBoard = observer(function SoundBoard() {
  const [board] = useState(() => new SoundBoardStore());
  useEffect(() => {
    void workbench.opened.then(() => {
      // the workbench tells this window what is heard
      localStore.set(StoreKey.AUDIO_MATERIAL_PLAYER_WINDOW_ID, workbench.ownId);
      board.report("mlLiveAmbientPanelEXP");
    });
    void board.fetching.load();
    return workbench.on(board.heard);
  }, [board]);
  return (
    <WindowFrame>
      <Fetched
        from={board.fetching}
        ghosts={
          <Ghosts count={8} className={css.board}>
            <GhostBlock height={54} />
          </Ghosts>
        }
        empty={<Empty sign={WaveformIcon}>暂无音效</Empty>}
      >
        {(sounds) => (
          <main className={css.board}>
            {sounds.map((sound, index) => {
              const isCurrent = index === board.current;
              const isPlaying = isCurrent && !board.isPaused;
              const share = Math.max(0, board.seconds) / (board.lengthOf(sound) || A_MOMENT);
              const Sign = isPlaying ? PauseIcon : PlayIcon;
              return (
                <UnstyledButton
                  key={index}
                  className={css.sound}
                  data-selected={isCurrent || undefined}
                  aria-pressed={isPlaying}
                  onClick={() => board.press(index)}
                  {...logged("app__audio-effect-player-wrapper")}
                >
                  <Cut className="grow">{sound.name ?? ""}</Cut>
                  <Sign size={18} weight="fill" />
                  <Progress
                    className={css.progress ?? ""}
                    size={4}
                    value={isCurrent ? Math.min(100, 100 * share) : 0}
                  />
                </UnstyledButton>
              );
            })}
          </main>
        )}
      </Fetched>
    </WindowFrame>
  );
});
