import { Button, Radio, TextInput, UnstyledButton } from "@mantine/core";
import dayjs from "dayjs";
import { useEffect, useState } from "react";

import { WindowEvent } from "#common/ipcChannel.ts";
import { NO_TIME, TimerCounterMode, TimerShowMode } from "#common/sources.ts";
import { FontSelect } from "#pages/sourceEdit/FontSelect.tsx";
import { logged } from "#pages/sourceEdit/logged.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { LengthField, MomentField } from "#pages/sourceEdit/timer/TimeFields.tsx";
import {
  TIME_FORMAT,
  TIMER_CONFIG_DEFAULTS,
  type TimerConfig,
  completeConfig,
} from "#pages/sourceEdit/timer/timerConfig.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { recordCustom } from "#renderer/base/usageRecords.ts";
import { ColorPopover } from "#renderer/ui/ColorPopover.tsx";
import { rgbaToHex } from "#renderer/ui/colorValues.ts";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import type { TimerChange } from "#windows/sourceEdit.ts";

import css from "#pages/sourceEdit/timer/timer.module.css";

const SHOW_MODES = [
  [TimerShowMode.Counter, "计时器"],
  [TimerShowMode.Clock, "时钟"],
] as const;
const COUNTER_MODES = [
  [TimerCounterMode.Countdown, "倒计时"],
  [TimerCounterMode.TargetTime, "目标时间"],
] as const;

/** Sets a countdown or a clock. Each change goes to the workbench at once; it runs the timer. */
export function TimerSourceForm() {
  const { sourceId } = useSourceEdit().page;
  const [config, setConfig] = useState<TimerConfig>(TIMER_CONFIG_DEFAULTS);
  const { showMode, counterMode, timePicker } = config;

  useEffect(() => {
    const end = workbench.on({
      [WindowEvent.GET_TIMERGROUP_CONFIG](told) {
        if (told.sourceId !== sourceId) return;
        rendererLogger.info("[TimerGroup] Get TimerGroup Config", told.settings);
        setConfig(completeConfig(told.settings));
      },
    });
    workbench.say(WindowEvent.GET_TIMERGROUP_CONFIG, { sourceId });
    return end;
  }, [sourceId]);

  /** `unsaid` changes with it here, and the workbench sees to it itself. */
  const change = <Key extends keyof TimerConfig>(
    key: Key,
    value: TimerConfig[Key],
    unsaid: Partial<TimerConfig> = {},
  ) => {
    rendererLogger.info("[TimerGroup] on form filed change", { name: key, value });
    setConfig((shown) => ({ ...shown, [key]: value, ...unsaid }));
    tell(sourceId, { key, value } as TimerChange); // the pair is one by its type
  };
  const chooseMoment = (moment: string | undefined) => {
    if (!moment || !dayjs(moment).isBefore(dayjs())) change("timePicker", moment);
    else {
      setConfig((shown) => ({ ...shown, timePicker: moment }));
      toast.error("时间不能早于当前时间");
    }
  };

  return (
    <FormRows>
      <FormRow label="展示模式">
        <Choice
          name="showMode"
          options={SHOW_MODES}
          value={showMode}
          onChange={(mode) =>
            change("showMode", mode, {
              timePicker: mode === TimerShowMode.Clock ? dayjs().format(TIME_FORMAT) : undefined,
            })
          }
        />
      </FormRow>
      {showMode === TimerShowMode.Counter && (
        <>
          <FormRow label="计时模式">
            <Choice
              name="counterMode"
              options={COUNTER_MODES}
              value={counterMode}
              onChange={(mode) => change("counterMode", mode, { timePicker: undefined })}
            />
          </FormRow>
          <FormRow label="时间选择">
            {counterMode === TimerCounterMode.Countdown ? (
              <LengthField value={timePicker} onChange={(length) => change("timePicker", length)} />
            ) : (
              <MomentField value={timePicker} onChange={chooseMoment} />
            )}
          </FormRow>
        </>
      )}
      <FormRow label="字体颜色">
        <TimerColorField
          value={config.fontColor}
          onChange={(color) => change("fontColor", color)}
        />
      </FormRow>
      <FormRow label="字体选择">
        <FontSelect
          className="grow"
          placeholder="默认"
          value={config.font}
          onChange={(font) => change("font", font)}
        />
      </FormRow>
      <FormRow label="">
        <Button variant="filled" onClick={() => start(sourceId, config)}>
          启动
        </Button>
      </FormRow>
    </FormRows>
  );
}

function tell(sourceId: string, changed: TimerChange): void {
  workbench.say(WindowEvent.UPDATE_TIMERGROUP_CONFIG, { sourceId, changed });
}

function start(sourceId: string, config: TimerConfig): void {
  const { showMode: type } = config;
  const missing = missingIn(config);
  if (missing) {
    toast.warning(missing);
    return;
  }
  reportCostReduction({ mainType: "make", subType: "timerSource", extraInfo: "1" });
  recordCustom("source-edit", "TimerSource__save_click", { type });
  tell(sourceId, { key: "btn-clk", value: "" });
}

/** Without a length or an end there is nothing to count. */
function missingIn({ showMode, counterMode, timePicker }: TimerConfig): string | undefined {
  if (showMode === TimerShowMode.Clock) return undefined;
  if (counterMode === TimerCounterMode.TargetTime)
    return timePicker ? undefined : "请先选择结束时间";
  const length = timePicker?.split(" ")[1] ?? NO_TIME;
  return length === NO_TIME ? "请先设置倒计时长" : undefined;
}

function Choice<Value extends number>(props: {
  name: string;
  options: readonly (readonly [Value, string])[];
  value: Value;
  onChange(value: Value): void;
}) {
  return props.options.map(([value, label]) => (
    <Radio
      key={value}
      name={props.name}
      label={label}
      checked={value === props.value}
      onChange={() => props.onChange(value)}
      {...logged("TimerSourceForm__Radio")}
    />
  ));
}

/** Always opaque. */
function TimerColorField(props: {
  value: TimerConfig["fontColor"];
  onChange(color: TimerConfig["fontColor"]): void;
}) {
  const { r, g, b } = props.value;
  const hex = rgbaToHex([r, g, b, 1]);
  return (
    <>
      <ColorPopover color={{ r, g, b, a: 1 }} onPick={({ rgba }) => props.onChange(rgba)}>
        <UnstyledButton className={css.swatch} aria-label="字体颜色" style={{ background: hex }} />
      </ColorPopover>
      <TextInput
        className="grow"
        readOnly
        aria-label="字体颜色"
        placeholder="请选择颜色"
        value={hex}
        {...logged("TimerSourceForm__Input")}
      />
    </>
  );
}
