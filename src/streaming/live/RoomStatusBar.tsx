import { UnstyledButton } from "@mantine/core";
import {
  CellSignalFullIcon,
  CellSignalLowIcon,
  CellSignalNoneIcon,
  WarningIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { framesPerSecond } from "#common/streamSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { BeforeLiveDetect } from "#streaming/diagnostics/BeforeLiveDetect.tsx";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { StatusTip } from "#streaming/diagnostics/StatusTip.tsx";
import { TipModal } from "#streaming/diagnostics/TipModal.tsx";
import { MemoryExhaustedDialog } from "#streaming/live/MemoryExhaustedDialog.tsx";
import { watchMemory } from "#streaming/live/memoryWatch.ts";
import type { LiveRoomStats } from "#streaming/sdk/engineModel.ts";
import { onAir } from "#streaming/state/onAir.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";

import css from "#streaming/live/RoomStatusBar.module.css";

const signs = {
  ok: CellSignalFullIcon,
  warn: CellSignalLowIcon,
  danger: WarningIcon,
  unknown: CellSignalNoneIcon,
};
/** The engine has not told yet; the row has its place. */
const UNKNOWN = "–";

function shown(figures: LiveRoomStats, wantedRate: number) {
  const { cpuCurrentProcessUsage, memoryUsed, memoryTotal, fps } = figures;
  const memory = memoryTotal ? (100 * memoryUsed) / memoryTotal : 0;
  const share = fps / wantedRate;
  return {
    cpu: `${cpuCurrentProcessUsage.toFixed(1)}%`,
    memory: `${memory.toFixed(1)}%`,
    rate: `${fps.toFixed(1)}fps`,
    mood: share > 0.9 ? "ok" : share > 0.6 ? "warn" : "danger",
  } as const;
}

/** How the machine and the stream are doing, by the engine's own figures. Opens the window with all of them. */
export const RoomStatusBar = observer(function RoomStatusBar() {
  const { streaming } = useStore();
  const streamSdk = startedEngine();
  const [figures, setFigures] = useState<LiveRoomStats>();
  const [isExhausted, setExhausted] = useState(false);
  useEffect(
    () =>
      streamSdk.onRoomStatusChange((status) => {
        setFigures(status);
        watchMemory(streamSdk, () => setExhausted(true)).catch((error: unknown) =>
          rendererLogger.error("[room-status]memory", error),
        );
      }),
    [streamSdk],
  );
  const { fpsType, streamDelaySecond } = streaming.globalSetting;
  const { cpu, memory, rate, mood } = figures
    ? shown(onAir.seen(figures), framesPerSecond[fpsType])
    : ({ cpu: UNKNOWN, memory: UNKNOWN, rate: UNKNOWN, mood: "unknown" } as const);
  const Sign = signs[mood];
  return (
    <div className={css.bar}>
      <StatusTip />
      <BeforeLiveDetect />
      <UnstyledButton className={css.status} onClick={() => openRoomStatus()}>
        {streaming.roomNum && (
          <span className={css.room}>
            房间号: <b>{streaming.roomNum}</b>
          </span>
        )}
        <span>
          CPU: <b>{cpu}</b>
        </span>
        <span>
          内存:<b>{memory}</b>
        </span>
        <span>
          帧率:<b data-mood={mood}>{rate}</b>
        </span>
        {streamDelaySecond > 0 && (
          <span>
            推流延迟设置: <b>{streamDelaySecond}S</b>
          </span>
        )}
        <Sign size={22} weight="fill" color={`var(--${mood}, var(--faint))`} />
      </UnstyledButton>
      {isExhausted && (
        <MemoryExhaustedDialog
          memoryAvailableLimit={streamSdk.memoryAvailableLimit || 500}
          onOk={() => setExhausted(false)}
          onCancel={() => setExhausted(false)}
        />
      )}
      <TipModal />
    </div>
  );
});
