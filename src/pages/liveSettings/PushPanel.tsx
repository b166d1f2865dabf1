/*
 * Renders the settings for pushing the stream: a delay in seconds and the switch for rapid mode,
 * each shown if the caller asks for it. The delay is read through the local store, not from
 * store.setting, and a new one goes out through store.setDelay, which may raise it. The rapid mode
 * switch bypasses the settings store and calls toggleRapidMode, which can refuse.
 */
import { Switch } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { LiveMode } from "#common/live.ts";
import { StoreKey } from "#common/storeKey.ts";
import { toggleRapidMode } from "#pages/liveSettings/rapidMode.ts";
import { type PanelProps, workbench } from "#pages/liveSettings/settingsStore.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore, rapidModeStore } from "#renderer/base/stores.ts";
import { delayOf } from "#renderer/base/streamDelay.ts";
import { UsageKey } from "#renderer/base/tables/fixedNames.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { DynamicTextPrompt, type TextPrompt } from "#renderer/ui/DynamicTextPrompt.tsx";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { NumberField } from "#renderer/ui/NumberField.tsx";

import css from "#pages/liveSettings/LiveSettings.module.css";

/**
 * In seconds. The placeholder and the limit of three digits repeat this bound, so they must change
 * along with it.
 */
const LONGEST_DELAY = 600;

export const PushPanel = observer(function PushPanel(
  props: PanelProps & { hasDelay: boolean; hasRapidMode: boolean },
) {
  const { store, isLocked, hasDelay, hasRapidMode } = props;
  // Also feeds the memory estimate, at one MB per second: a delay of 5 reads 5.0 MB.
  const delay = useDelay();
  return (
    <FormRows labelWidth={88}>
      {hasDelay && (
        <FormRow label="推流延迟（s）">
          <NumberField
            w={96}
            aria-label="推流延迟（s）"
            placeholder="请输入0-600的整数"
            min={0}
            max={LONGEST_DELAY}
            maxLength={3}
            allowDecimal={false}
            empty={0}
            disabled={isLocked}
            value={delay}
            onChange={store.setDelay}
          />
          <span>
            <span className="label">预估消耗内存：</span>
            <b>{delay.toFixed(1)} MB</b>
          </span>
          <p className={css.hint}>
            设置推流延迟后，直播时视频画面和音频会同步延迟，且无法使用连麦、pk等功能（被邀请连麦或PK时会因无法响应而被拒绝）。每场直播需要重新设置。
          </p>
        </FormRow>
      )}
      {hasRapidMode && <RapidMode isLocked={isLocked} />}
    </FormRows>
  );
});

/** Of the live that the workbench shows now. */
function useDelay(): number {
  const [live] = useStoreValue(localStore, StoreKey.CURRENT_LIVE_ID);
  // The results of this call and the next are dropped: they serve to render again when either key
  // changes, since delayOf hands back a plain number.
  useStoreValue(localStore, StoreKey.DELAYED_LIVE_ID);
  useStoreValue(localStore, StoreKey.STREAM_DELAY_SECOND);
  // Takes the id of a live; the function of the same name in choices.ts takes seconds.
  return delayOf(live);
}

function RapidMode({ isLocked }: { isLocked: boolean }) {
  // Read when the row mounts; later the state follows accepted clicks alone.
  const [isOn, setOn] = useState(rapidModeStore.get("liveMode") === LiveMode.SPEED);
  const [prompt, setPrompt] = useState<TextPrompt>();
  useEffect(() => {
    // A failure or a missing entry leaves prompt undefined, and the row appears without its hint.
    workbench.ask("SHARE_DATA", "generalPrompt").then(
      (prompts) => setPrompt(prompts[UsageKey.RAPID_MODE_SETTING_USAGE]),
      (error: unknown) => rendererLogger.info("[GlobalStreamSetting]generalPrompt", error),
    );
  }, []);
  return (
    <FormRow label="极速模式">
      <Switch
        aria-label="极速模式"
        disabled={isLocked}
        checked={isOn}
        onChange={(event) => {
          const wished = event.currentTarget.checked;
          // A refused toggle leaves isOn as it was, so the controlled switch stays in its old
          // position.
          if (toggleRapidMode(wished)) setOn(wished);
        }}
      />
      {prompt && <DynamicTextPrompt {...prompt} className={css.hint!} />}
    </FormRow>
  );
}
