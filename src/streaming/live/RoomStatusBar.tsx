import { UnstyledButton } from "@mantine/core";
import { CellSignalFullIcon, CellSignalLowIcon, WarningIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { framesPerSecond } from "#common/streamSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { BeforeLiveDetect } from "#streaming/diagnostics/BeforeLiveDetect.tsx";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { tellFigures } from "#streaming/diagnostics/roomStatusAnswers.ts";
import { StatusTip } from "#streaming/diagnostics/StatusTip.tsx";
import { TipModal } from "#streaming/diagnostics/TipModal.tsx";
import { MemoryExhaustedDialog } from "#streaming/live/MemoryExhaustedDialog.tsx";
import { watchMemory } from "#streaming/live/memoryWatch.ts";
import type { LiveRoomStats } from "#streaming/sdk/sdkState.ts";
import { isDelayStreamEnabled } from "#streaming/state/delayStream.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/RoomStatusBar.module.css";

/** How the machine and the stream are doing, by the engine's own figures. Opens the window with all of them. */
export const RoomStatusBar = observer(function RoomStatusBar() {
  const { streaming } = useStore();
  const { streamSdk } = streaming;
  const [figures, setFigures] = useState<LiveRoomStats>();
  const [isExhausted, setExhausted] = useState(false);
  useEffect(
    () =>
      streamSdk?.onRoomStatusChange((status) => {
        setFigures(status);
        tellFigures();
        watchMemory(streamSdk, () => setExhausted(true)).catch((error: unknown) =>
          rendererLogger.error("[room-status]memory", error),
        );
      }),
    [streamSdk],
  );
  if (!figures) return <div className={css.bar} />;
  const { cpuCurrentProcessUsage, memoryUsed, memoryTotal, fps } = figures;
  const memory = memoryTotal ? (100 * memoryUsed) / memoryTotal : 0;
  const { fpsType, streamDelaySecond } = streaming.globalSetting;
  const share = fps / framesPerSecond[fpsType];
  const mood = share > 0.9 ? "ok" : share > 0.6 ? "warn" : "danger";
  const Sign = { ok: CellSignalFullIcon, warn: CellSignalLowIcon, danger: WarningIcon }[mood];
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
          CPU: <b>{cpuCurrentProcessUsage.toFixed(1)}%</b>
        </span>
        <span>
          内存:<b>{memory.toFixed(1)}%</b>
        </span>
        <span>
          帧率:<b data-mood={mood}>{fps.toFixed(1)}fps</b>
        </span>
        {isDelayStreamEnabled(streaming) && streamDelaySecond > 0 && (
          <span>
            推流延迟设置: <b>{streamDelaySecond}S</b>
          </span>
        )}
        <Sign size={22} weight="fill" color={`var(--${mood})`} />
      </UnstyledButton>
      {isExhausted && (
        <MemoryExhaustedDialog
          memoryAvailableLimit={streamSdk?.memoryAvailableLimit || 500}
          onOk={() => setExhausted(false)}
          onCancel={() => setExhausted(false)}
        />
      )}
      <TipModal />
    </div>
  );
});
