import { Button, Switch } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { Fragment, useEffect, useRef, useState } from "react";

import { BEAUTY_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import { TransformAction } from "#common/sceneEditing.ts";
import { SourceType } from "#common/sources.ts";
import { isSameString } from "#common/text.ts";
import { hasProperty } from "#pages/sourceEdit/camera/cameraTabs.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { SettingRow } from "#pages/sourceEdit/settings/SettingRow.tsx";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import type { Property } from "#platform/media/client/property.ts";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/sourceEdit/camera/camera.module.css";

/** Device and picture of a camera. */
export const CameraConfig = observer(function CameraConfig() {
  const store = useSourceEdit();
  const { properties, page } = store;
  if (properties.length === 0) return null;
  const quality = page.sourceType === SourceType.CAMERA && store.filterOf(PUHUI_FILTER);
  const beauty = store.filterOf(BEAUTY_FILTER);
  return (
    <FormRows>
      {properties.map((property) => (
        <Fragment key={property.name}>
          {property.name === "brightness" ? (
            <Brightness property={property} />
          ) : (
            <SettingRow property={property} />
          )}
          {property.name === "frame_interval" && <Turns />}
        </Fragment>
      ))}
      {quality && <Quality filter={quality} />}
      {beauty && hasProperty(beauty, "isOpenBrightEnhance") && <SteadyLight filter={beauty} />}
    </FormRows>
  );
});

const TURNS = [
  [
    "镜头方向",
    [
      ["horizontal", "水平翻转", TransformAction.FLIP_HORIZONTAL, "shuiPingFanZhuan"],
      ["vertical", "垂直翻转", TransformAction.FLIP_VERTICAL, "chuiZhiFanZhuan"],
    ],
  ],
  ["旋转角度", [["rotate", "旋转90度", TransformAction.ROTATE_90CW, "xuanZhuan90Du"]]],
] as const;

export function Turns() {
  const { onPropertyButtonClick } = useSourceEdit();
  return TURNS.map(([label, buttons]) => (
    <FormRow key={label} label={label}>
      <div className={css.turns}>
        {buttons.map(([name, text, action, id]) => (
          <Button
            key={name}
            onClick={() => onPropertyButtonClick(name, action)}
            {...logged(`CameraConfig__${id}`, id, text)}
          >
            {text}
          </Button>
        ))}
      </div>
    </FormRow>
  ));
}

/** So long after the host has let go, what the camera says of itself does not move the slider. */
const HOSTS_OWN = 1000;

const Brightness = observer(function Brightness({ property }: { property: Property }) {
  const { updateForm } = useSourceEdit();
  const { desc, min_value = 0, max_value = 255, step_value = 1, value } = property;
  /** What the host has set himself, for as long as it counts. */
  const [own, setOwn] = useState<number>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const drag = (next: number) => {
    clearTimeout(timer.current);
    setOwn(next);
  };
  const finish = (next: number) => {
    drag(next);
    updateForm({ brightness: next });
    timer.current = setTimeout(() => setOwn(undefined), HOSTS_OWN);
  };
  return (
    <FormRow label={desc}>
      <div className="grow">
        <SliderField
          value={own ?? Number(value ?? min_value)}
          min={min_value}
          max={max_value}
          step={step_value}
          onChange={drag}
          onChangeEnd={finish}
        />
      </div>
    </FormRow>
  );
});

function Quality({ filter }: { filter: FilterRecord }) {
  const { onSettingChange } = useSourceEdit();
  const isOn = isSameString(filter.setting["isOpenVideoEnhance"], true);
  const strength = Math.round(100 * Number(filter.setting["mVideoEnhance"] ?? 0.01));
  return (
    <>
      <FormRow label="画质增强">
        <Switch
          aria-label="画质增强"
          checked={isOn}
          onChange={(event) =>
            onSettingChange(filter, { isOpenVideoEnhance: event.currentTarget.checked })
          }
          {...logged("CameraConfig__huaZhiZengQiang", "huaZhiZengQiang")}
        />
      </FormRow>
      <FormRow label="强度">
        <div className="grow">
          <SliderField
            value={strength}
            min={1}
            max={100}
            disabled={!isOn}
            onChange={(value) => onSettingChange(filter, { mVideoEnhance: value / 100 })}
          />
        </div>
      </FormRow>
    </>
  );
}

function SteadyLight({ filter }: { filter: FilterRecord }) {
  const { onSettingChange } = useSourceEdit();
  const name = "isOpenBrightEnhance";
  const otherwise = filter.property.find((property) => property.name === name)?.value;
  return (
    <FormRow label="亮度增稳" hint="亮度增稳功能建议仅亮度异常直播间开启">
      <Switch
        aria-label="亮度增稳"
        checked={isSameString(filter.setting[name] ?? otherwise, true)}
        onChange={(event) => onSettingChange(filter, { [name]: event.currentTarget.checked })}
        {...logged("CameraConfig__liangDuZengWen", "liangDuZengWen")}
      />
    </FormRow>
  );
}
