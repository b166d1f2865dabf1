import { Anchor, Button, Checkbox, Loader, Modal } from "@mantine/core";
import { AppWindowIcon, WarningIcon } from "@phosphor-icons/react";
import { useEffect, useRef, useState } from "react";

import { WindowType } from "#common/windowType.ts";
import type { MemoryProcess } from "#platform/media/protocol.ts";
import { formatBytes } from "#renderer/base/formats.ts";
import { useLogExt } from "#renderer/base/pageElements.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { recordCustom } from "#renderer/base/usageRecords.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { openTaskManager } from "#streaming/diagnostics/optimizeActions.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { componentTracker } from "#telemetry/componentTracker.ts";

import css from "#streaming/live/MemoryExhaustedDialog.module.css";

const SHOWN = 10;
const tracker = componentTracker("memory-exhausted-dialog");
const messenger = windowMessenger(WindowType.STREAMING);

const told = (programs: readonly MemoryProcess[]) =>
  JSON.stringify(
    programs.map(({ name, physicsMBs, virtualMBs }) => ({ name, physicsMBs, virtualMBs })),
  );

/** Which programs take the machine's memory, and a way to close them. */
export function MemoryExhaustedDialog(props: {
  memoryAvailableLimit: number;
  onOk(): void;
  onCancel(): void;
}) {
  const { memoryAvailableLimit, onOk, onCancel } = props;
  const [programs, setPrograms] = useState<readonly MemoryProcess[]>();
  const [chosen, setChosen] = useState<ReadonlySet<number>>(new Set());
  const [icons, setIcons] = useState<Icons>(NO_ICONS);
  const closing = useRef<HTMLButtonElement>(null);
  useLogExt(closing, { count: chosen.size });
  useEffect(() => {
    tracker.sendPV();
    let drawn = NO_ICONS;
    let isShown = true;
    const release = () => drawn.forEach((address) => URL.revokeObjectURL(address));
    // the list costs the engine a look at every process: the dialog is there first
    const timer = setTimeout(() => {
      const found = largestPrograms();
      setPrograms(found);
      void iconsOf(found).then((made) => {
        drawn = made;
        if (isShown) setIcons(made);
        else release();
      });
    });
    return () => {
      isShown = false;
      clearTimeout(timer);
      release();
    };
  }, []);

  const toggle = (pid: number) =>
    setChosen((before) => {
      const after = new Set(before);
      if (!after.delete(pid)) after.add(pid);
      return after;
    });
  const close = () => {
    const ended = (programs ?? []).filter(({ pid }) => chosen.has(pid));
    messenger.send("KILL_PROCESSES", [...chosen]);
    tracker.sendClk({ eventId: "KILL_PROCESSES", info: told(ended) });
    onCancel();
  };
  return (
    <Modal
      opened
      onClose={onCancel}
      withCloseButton
      size={460}
      title={
        <span className={css.title}>
          <WarningIcon size={22} weight="fill" color="var(--warn)" />
          内存即将耗尽
        </span>
      }
    >
      <p className={css.tip}>
        检测到当前内存小于{memoryAvailableLimit}
        M，可能会导致开播中断，建议您关闭非必要软件，优化内存空间
      </p>
      <div className={css.list}>
        {programs?.map(({ pid, name, exePath, physicsMBs }) => (
          <label key={pid}>
            <Checkbox checked={chosen.has(pid)} onChange={() => toggle(pid)} />
            {icons.has(exePath) ? (
              <img src={icons.get(exePath)} alt="" width={28} height={28} />
            ) : (
              <AppWindowIcon size={28} />
            )}
            <span className="grow cut">{name}</span>
            {formatBytes(physicsMBs, { originalUnit: "MB" })}
          </label>
        )) ?? <Loader m="auto" />}
      </div>
      <footer className={css.footer}>
        <span className="grow">
          打开
          <Anchor component="button" onClick={openTaskManager}>
            任务管理器
          </Anchor>
          查看全部
        </span>
        <Button
          ref={closing}
          disabled={!programs || chosen.size === 0}
          color="red"
          variant="light"
          onClick={close}
        >
          关闭软件{chosen.size > 0 && ` (${chosen.size})`}
        </Button>
        <Button variant="filled" disabled={!programs} onClick={onOk}>
          我知道了
        </Button>
      </footer>
    </Modal>
  );
}

type Icons = ReadonlyMap<string, string>;
const NO_ICONS: Icons = new Map();

/** Addresses of the programs' own pictures, where the system has them. */
async function iconsOf(programs: readonly MemoryProcess[]): Promise<Icons> {
  const paths = [...new Set(programs.map(({ exePath }) => exePath))];
  try {
    const found = (await messenger.invoke(
      "GET_FILE_ICON",
      paths,
    )) as (Uint8Array<ArrayBuffer> | null)[];
    return new Map(
      paths.flatMap((path, index) => {
        const bytes = found[index];
        return bytes ? [[path, URL.createObjectURL(new Blob([bytes]))] as const] : [];
      }),
    );
  } catch (error) {
    rendererLogger.error("[MemoryExhaustedDialog] getMemoryUsageData error: ", error);
    return NO_ICONS;
  }
}

function largestPrograms(): readonly MemoryProcess[] {
  try {
    const found = startedEngine().bridge.GetHighestMemoryConsumingProcess(SHOWN) ?? [];
    const programs = found.toSorted((a, b) => b.physicsMBs - a.physicsMBs);
    if (programs.length > 0) {
      tracker.sendOther({ eventId: "GET_MEMORY_USAGE", info: told(programs) });
      recordCustom("streaming", "memory-exhausted-dialog__getMemoryUsage");
    }
    return programs;
  } catch (error) {
    rendererLogger.error("[MemoryExhaustedDialog] getMemoryUsageData error: ", error);
    return [];
  }
}
