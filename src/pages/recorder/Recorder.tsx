import { Anchor, Button, Progress, Select, TextInput, Tooltip } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StreamingState } from "#common/streamState.ts";
import { type RecorderStore, STAY, workbench } from "#pages/recorder/recorderStore.ts";
import { guardClosing } from "#platform/desktop/page/windowFrame.ts";
import { formatRunningTime } from "#renderer/base/formats.ts";
import { FormRow } from "#renderer/ui/FormRow.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/recorder/Recorder.module.css";

export const Recorder = observer(function Recorder({ store }: { store: RecorderStore }) {
  useEffect(() => {
    const endListening = workbench.on({
      [IpcChannel.EVENT_LIVE_RECORDER_STATUS]: store.takeStatus,
    });
    const liftGuard = guardClosing(() => {
      const { RECORDING_STARTED, RECORDING_STARTING } = StreamingState;
      if (store.status !== RECORDING_STARTED && store.status !== RECORDING_STARTING) return true;
      toast.error("录制中，请结束录制再关闭页面", STAY);
      return false;
    });
    return () => {
      endListening();
      liftGuard();
    };
  }, [store]);

  const { info, isBusy, formats } = store;
  return (
    <WindowFrame title="快捷录制">
      <main className={css.body}>
        <Clock store={store} />
        <FormRow label="录制地址">
          <Tooltip label={info.FilePath} disabled={!info.FilePath}>
            <TextInput
              className="grow"
              readOnly
              aria-label="录制地址"
              placeholder="选择录制结果保存的文件夹"
              value={info.FilePath ?? ""}
            />
          </Tooltip>
          <Button disabled={isBusy} onClick={() => void store.chooseFolder()}>
            选择文件夹
          </Button>
        </FormRow>
        <FormRow label="录制格式">
          <Select
            w={120}
            aria-label="录制格式"
            allowDeselect={false}
            disabled={isBusy}
            data={formats}
            value={info.RecFormat ?? null}
            onChange={(RecFormat) => {
              if (RecFormat) store.change({ RecFormat });
            }}
          />
        </FormRow>
      </main>
    </WindowFrame>
  );
});

/** How long it has run, over the time that one recording may last, and what starts and ends it. */
const Clock = observer(function Clock({ store }: { store: RecorderStore }) {
  const { isBusy, limit } = store;
  const isRunning = store.status === StreamingState.RECORDING_STARTED;
  const elapsed = isRunning ? store.elapsed : 0;
  return (
    <>
      <header className={css.clock}>
        <p>
          {isRunning && "录制中 "}
          <strong>{formatRunningTime(elapsed)}</strong>
        </p>
        <Button
          size="lg"
          variant={isBusy ? "default" : "filled"}
          loading={store.loading || store.isChanging}
          onClick={store.toggle}
        >
          {isBusy ? "结束录制" : "开始录制"}
        </Button>
      </header>
      <Progress value={elapsed / (limit * 600)} size={6} aria-label="录制时长" />
      <span className="label">
        {!isBusy && store.file === "whole" ? (
          <>
            录制完成，已保存到录制地址{" "}
            <Anchor component="button" size="xs" onClick={store.openFolder}>
              打开文件夹
            </Anchor>
          </>
        ) : (
          `提示：单次最长支持录制${limit}分钟`
        )}
      </span>
    </>
  );
});
