import { Button } from "@mantine/core";
import { WarningCircleIcon } from "@phosphor-icons/react";
import { useEffect } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { closeThis } from "#renderer/base/otherWindows.ts";
import { recordCrashSubmitExposure } from "#renderer/base/usageRecords.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/crashReport/CrashReport.module.css";

const logged = clickLog(WindowType.CRASH_REPORT);

/** Tells the host that the program cannot go on. Either button ends it. */
export function CrashReport() {
  useEffect(() => {
    void mountArguments.then(recordCrashSubmitExposure);
  }, []);
  return (
    <WindowFrame title="系统崩溃提醒">
      <main className={css.text}>
        <WarningCircleIcon size={24} weight="fill" color="var(--danger)" />
        <div>
          <strong>系统检测到应用崩溃。</strong>
          <p>为了您更好的开播体验，可联系客服进行反馈。</p>
        </div>
      </main>
      <footer className={css.foot}>
        <Button onClick={exit} {...logged("app__quXiao", "quXiao", "取消")}>
          取消
        </Button>
        <Button variant="filled" onClick={exit} {...logged("app__queRen", "queRen", "确认")}>
          确认
        </Button>
      </footer>
    </WindowFrame>
  );
}

function exit(): void {
  closeThis();
  tellMain(IpcChannel.APP_EXIT);
}
