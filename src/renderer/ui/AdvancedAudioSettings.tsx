import { Button, NumberInput, Select, Slider, Switch } from "@mantine/core";
import { type ReactNode, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { AudioChannels } from "#common/sound.ts";
import { isCaptureDeviceSource, isMediaDeviceSource, isSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Hint } from "#renderer/ui/Hint.tsx";
import { useHeldValue } from "#renderer/ui/useHeldValue.ts";
import {
  SOUND_FILTER_FIELDS,
  type SoundChange,
  type SoundFilterSetting,
  type SoundRecord,
} from "#windows/messages/sounds.ts";

import css from "#renderer/ui/AdvancedAudioSettings.module.css";

const logged = clickLog("volcontrol-detail");

/** What the window that holds the panel does with a change. */
export interface SoundEditor {
  /** The window's own copy follows at once, and the workbench hears of it. */
  change(change: SoundChange): void;
  filter(type: SoundFilterSetting, value: unknown): void;
}

interface Props {
  sound: SoundRecord;
  editor: SoundEditor;
  /** Where no other slider sets it. */
  hasVolume?: boolean;
}

/** Everything of one sound that is set rarely: noise, gain, channels, monitoring, time, balance. */
export function AdvancedAudioSettings({ sound, editor, hasVolume = false }: Props) {
  const { sourceType, isForceMono, audioMonitoring, balance } = sound;
  const isDevice = isMediaDeviceSource(sourceType);
  const isCapture = isCaptureDeviceSource(sourceType);
  const isClean = isSameString(sound.ansAiEnableFilterProperty?.value, true);
  const isLevelled = isSameString(sound.agcAdptiveFilterProperty?.value, true);
  const isSystemSound = isSource(sourceType, "sound");
  const [channels] = useStoreValue(localStore, StoreKey.AUDIO_CHANNEL_USER_SELECTION);
  const isStereo = isSameString(channels, AudioChannels.DOUBLE);
  const filter = { sound, editor };
  const change = (made: SoundChange) => {
    rendererLogger.info("[VolcontrolDetail]change", JSON.stringify(made));
    editor.change(made);
  };

  const side = useHeldValue(balance.balance ?? 50, (value) =>
    change({ balance: { ...balance, balance: value } }),
  );

  return (
    <div className={css.panel}>
      {isDevice && localStore.isOn(StoreKey.ENABLE_DUMP_AUDIO_DATA) && (
        <FilterSwitch
          {...filter}
          type="DUMP_ENABLE"
          label="Dump"
          tip="false代表不开启dump, true代表开启dump"
          log="advanced__advanced-dumpEnable"
        />
      )}
      {isCapture && (
        <FilterSwitch
          {...filter}
          type="ANS_AI_ENABLE"
          label="智能降噪"
          tip="智能检测并消除直播过程中的环境噪声，适用直播带货场景"
          log="advanced__advanced-ansAiEnable"
        />
      )}
      {isCapture && !isClean && (
        <FilterSlider
          {...filter}
          type="ANS_MODE"
          label="降噪等级"
          tip="3代表最大降噪，可能会对音质造成损伤；0代表不降噪，无损音质"
          log="advanced__advanced-ansMode-slider"
        />
      )}
      {(isCapture || sourceType === SourceType.MEDIA) && (
        <FilterSwitch
          {...filter}
          type="AGC_ADPTIVE"
          label="自动增益"
          tip="自适应音量调节，确保直播过程音量平稳，适用直播带货场景"
          log="advanced__advanced-agcAdptive"
        />
      )}
      {isDevice && (!isLevelled || sourceType === SourceType.AUDIO_OUTPUT) && (
        <FilterSlider
          {...filter}
          type="AGC_COMPRESSION_DB"
          label="增益"
          unit=" dB"
          tip="手动音量调节，支持0-30db增益，适用音乐直播场景"
          log="advanced__advanced-agcCompression-slider"
        />
      )}
      <Line
        label="声道"
        tip="单声道时观众左右耳机声音完全一样，如果播放双声道音频时，选择双声道观众体验更佳"
      >
        <Choice
          value={isForceMono}
          options={[
            [false, "双声道"],
            [true, "单声道"],
          ]}
          onChange={(mono) => change({ isForceMono: mono })}
          log={logged(
            "advanced__shuangShengDaoDanShengDao",
            "shuangShengDaoDanShengDao",
            "双声道单声道",
          )}
        />
      </Line>
      <Line label="监听" tip="监听控制本地是否播放音频，输出控制直播间是否播放">
        <Choice
          value={audioMonitoring.monitor_value ?? 0}
          options={(audioMonitoring.monitor_item ?? []).map(({ type, desc }) => [type, desc])}
          onChange={(type) =>
            change({ audioMonitoring: { ...audioMonitoring, monitor_value: type } })
          }
          log={logged("advanced__advanced-audioMonitoring")}
        />
      </Line>
      {isSystemSound && (
        <Line
          label="采集时间"
          tip="系统时间戳: 按照windows系统当前时刻生成的时间戳进行混音,适用于普通设备直播场景; 设备时间戳: 以设备音频的时间戳进行混音,适用于调音台或声卡设置了偏移的场景"
        >
          <Choice
            value={sound.useDeviceTiming}
            options={[
              [false, "系统时间戳"],
              [true, "设备时间戳"],
            ]}
            onChange={(use) => change({ useDeviceTiming: use })}
            log={logged(
              "advanced__xiTongShiJianChuoSheBeiShiJianChuo",
              "xiTongShiJianChuoSheBeiShiJianChuo",
              "系统时间戳设备时间戳",
            )}
          />
        </Line>
      )}
      <Offset sound={sound} onChange={change} />
      {hasVolume && <Volume sound={sound} onChange={change} />}
      {isStereo && !isForceMono && (
        <Line label="平衡" tip="调节左右声道的强弱度, 直播设置为双声道时生效">
          <span>左</span>
          <Slider
            className={css.slider}
            thumbLabel="平衡"
            min={balance.minimum ?? 0}
            max={balance.maximum ?? 100}
            step={10}
            startPointValue={((balance.minimum ?? 0) + (balance.maximum ?? 100)) / 2}
            {...side}
            {...logged("advanced__advanced-balance-slider")}
          />
          <span>右</span>
        </Line>
      )}
    </div>
  );
}

function Line({ label, tip, children }: { label: string; tip?: string; children: ReactNode }) {
  return (
    <div className={css.line}>
      <span>
        {label}
        <Hint>{tip}</Hint>
      </span>
      <div className={css.control}>{children}</div>
    </div>
  );
}

interface FilterLine extends Omit<Props, "hasVolume"> {
  type: SoundFilterSetting;
  label: string;
  tip: string;
  log: string;
}

/** The change by which the window's own copy has the setting's new value. */
export function withSetting(
  sound: SoundRecord | undefined,
  type: SoundFilterSetting,
  value: unknown,
): SoundChange {
  const field = SOUND_FILTER_FIELDS[type];
  const property = sound?.[field];
  return property ? { [field]: { ...property, value } } : {};
}

function FilterSwitch({ sound, editor, type, label, tip, log }: FilterLine) {
  const isOn = isSameString(sound[SOUND_FILTER_FIELDS[type]]?.value, true);
  return (
    <Line label={label} tip={tip}>
      <Switch
        aria-label={label}
        checked={isOn}
        onChange={({ currentTarget }) => {
          rendererLogger.info(`[VolcontrolDetail]${type}`, currentTarget.checked);
          editor.filter(type, currentTarget.checked);
        }}
        {...logged(log)}
      />
    </Line>
  );
}

function FilterSlider({
  sound,
  editor,
  type,
  label,
  tip,
  log,
  unit = "",
}: FilterLine & { unit?: string }) {
  const {
    value,
    min_value = 0,
    max_value = 0,
    step_value = 1,
  } = sound[SOUND_FILTER_FIELDS[type]] ?? {};
  const level = useHeldValue(Number(value ?? 0), (next) => {
    rendererLogger.info(`[VolcontrolDetail]${type}`, next);
    editor.filter(type, next);
  });
  return (
    <Line label={label} tip={tip}>
      <Slider
        className={css.slider}
        thumbLabel={label}
        min={min_value}
        max={max_value}
        step={step_value}
        {...level}
        {...logged(log)}
      />
      <b>{`${level.value}${unit}`}</b>
    </Line>
  );
}

function Choice<Value extends number | boolean>(props: {
  value: Value;
  options: readonly (readonly [Value, string])[];
  log: object;
  onChange(value: Value): void;
}) {
  return (
    <Select
      w={140}
      allowDeselect={false}
      data={props.options.map(([value, label]) => ({ value: String(value), label }))}
      value={String(props.value)}
      onChange={(chosen) => {
        const option = props.options.find(([value]) => String(value) === chosen);
        if (option) props.onChange(option[0]);
      }}
      {...props.log}
    />
  );
}

const EARLIEST = -400;
const LATEST = 1000;

/** Heard in the live at once: so it is first typed, then confirmed. */
function Offset({ sound, onChange }: { sound: SoundRecord; onChange(change: SoundChange): void }) {
  const { syncOffset } = sound;
  const [typed, setTyped] = useState<number | string>();
  const isEditing = typed !== undefined;
  const min = Math.max(syncOffset.minimum ?? EARLIEST, EARLIEST);
  const save = async () => {
    const answer = await confirm({
      title: "警告",
      content: "正数声音滞后，负数声音提前，修改后直播间声音偏移会实时变化，请确保观众端效果",
      okText: "确认",
      showCancel: true,
      cancelText: "取消",
    });
    setTyped(undefined);
    if (answer !== DialogResult.confirm) return;
    const cur_sync = Number(typed) || 0;
    rendererLogger.info("[VolcontrolDetail]onSyncOffsetSetting", cur_sync);
    onChange({ syncOffset: { ...syncOffset, cur_sync } });
  };
  return (
    <Line label="偏移" tip="正数声音滞后，负数声音提前">
      <NumberInput
        w={88}
        aria-label="偏移"
        disabled={!isEditing}
        value={typed ?? syncOffset.cur_sync ?? 0}
        min={min}
        max={Math.min(syncOffset.maximum ?? LATEST, LATEST)}
        allowNegative={min < 0}
        allowDecimal={false}
        maxLength={4}
        onChange={setTyped}
        {...logged("advanced__advanced-syncOffset")}
      />
      <Button
        onClick={() => (isEditing ? void save() : setTyped(syncOffset.cur_sync ?? 0))}
        {...logged("advanced__advanced-syncOffset-btn")}
      >
        {isEditing ? "保存" : "修改"}
      </Button>
    </Line>
  );
}

/** At 0 the sound is muted. */
function Volume({
  sound: { info, muted },
  onChange,
}: Pick<Props, "sound"> & { onChange(change: SoundChange): void }) {
  const volume = useHeldValue(muted ? 0 : (info.volume ?? 0), (next) =>
    onChange({ info: { ...info, volume: next }, muted: next <= 0 }),
  );
  return (
    <Line label="音量">
      <Slider
        className={css.slider}
        thumbLabel="音量"
        min={info.volume_minimum ?? 0}
        max={info.volume_maximum ?? 100}
        {...volume}
        {...logged("advanced__advanced-volume-slider")}
      />
      <b>{Math.round(volume.value)}</b>
    </Line>
  );
}
