import { CellSignalFullIcon, CellSignalLowIcon, WarningIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { framesPerSecond } from "#common/stream/frameRate.ts";
import type { LiveRoomStats } from "#engine/roomStatistics.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/RoomStatusBar.module.css";

/** How the machine and the stream are doing, by the engine's own figures. */
export const RoomStatusBar = observer(function RoomStatusBar() {
  const { streaming } = useStore();
  const engine = streaming.streamSdk;
  const [figures, setFigures] = useState<LiveRoomStats>();
  useEffect(() => engine?.onRoomStatusChange(setFigures), [engine]);
  if (!figures) return <div className={css.status} />;
  const { cpuSystemUsage, memoryAvailable, memoryTotal, fps } = figures;
  const memory = memoryTotal ? 100 * (1 - memoryAvailable / memoryTotal) : 0;
  const wanted = framesPerSecond[streaming.globalSetting.fpsType];
  const share = fps / wanted;
  const mood = share > 0.9 ? "ok" : share > 0.6 ? "warn" : "danger";
  const Sign = { ok: CellSignalFullIcon, warn: CellSignalLowIcon, danger: WarningIcon }[mood];
  return (
    <div className={css.status}>
      {streaming.roomNum && (
        <span>
          房间号:<b>{streaming.roomNum}</b>
        </span>
      )}
      <span>
        CPU:<b>{cpuSystemUsage.toFixed(1)}%</b>
      </span>
      <span>
        内存:<b>{memory.toFixed(1)}%</b>
      </span>
      <span>
        帧率:<b data-mood={mood}>{fps.toFixed(1)}fps</b>
      </span>
      <Sign size={22} weight="fill" color={`var(--${mood})`} />
    </div>
  );
});
