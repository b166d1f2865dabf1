import { Anchor, Button, Select, TextInput, Tooltip } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StreamingState } from "#common/streamState.ts";
import { type RecorderStore, STAY, workbench } from "#pages/recorder/recorderStore.ts";
import { guardClosing } from "#platform/desktop/page/windowFrame.ts";
import { formatRunningTime } from "#renderer/base/formats.ts";
import { FormRow } from "#renderer/ui/FormRow.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { useNow } from "#renderer/ui/useNow.ts";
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

  const { info, isBusy, isChanging, loading, formats } = store;
  return (
    <WindowFrame title="快捷录制">
      <main className={css.body}>
        <span className="label">提示：单次最长支持录制{store.limit}分钟</span>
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
        <footer className={css.footer}>
          <span className="grow">
            {store.status === StreamingState.RECORDING_STARTED && (
              <Elapsed since={store.startingTime} />
            )}
            {!isBusy && store.file === "whole" && (
              <>
                录制完成，已保存到录制地址{" "}
                <Anchor component="button" onClick={store.openFolder}>
                  打开文件夹
                </Anchor>
              </>
            )}
          </span>
          <Button
            variant={isBusy ? "default" : "filled"}
            loading={loading || isChanging}
            onClick={store.toggle}
          >
            {isBusy ? "结束录制" : "开始录制"}
          </Button>
        </footer>
      </main>
    </WindowFrame>
  );
});

function Elapsed({ since }: { since: number }) {
  const now = useNow(1000);
  return <>录制中 {formatRunningTime(Math.max(0, now - since))}</>;
}
