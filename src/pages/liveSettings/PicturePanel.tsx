/*
 * Renders the picture part of the live settings: resolution, frame rate and, where the setting
 * shows it, the encoder. The lists are computed from store.setting by the functions of choices.ts
 * at render, and a pick goes straight to a store method, whose new setting makes the observer
 * render again, so the panel keeps no copy of a choice. Choose is the select for numeric values
 * that other panels can share. The popovers beside the resolution explain 1080P, and About1080
 * loads the target of its link itself.
 */
import { Anchor, Button, Popover, Select, Text } from "@mantine/core";
import { InfoIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { Resolution } from "#common/streamSettings.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import {
  type Choice,
  needsGpu,
  offeredRates,
  offeredResolutions,
} from "#pages/liveSettings/choices.ts";
import { HelpPage, openHelp } from "#pages/liveSettings/helpPages.ts";
import type { PanelProps } from "#pages/liveSettings/settingsStore.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";

export const PicturePanel = observer(function PicturePanel({ store, isLocked }: PanelProps) {
  const { setting, has4K } = store;
  const { resolutionType, fpsType } = setting;
  // Choosing 4K where it is offered turns hardware encoding on in the store, so the encoder select
  // is locked while 4K holds.
  const is4K = resolutionType === Resolution.RESOLUTION_4K;
  // When true, the encoder select shows 1 and is locked even if openHwEncode is false; the setting
  // itself is not touched. With CPU not enabled, GPU enabled and 1080P chosen, Number(false ||
  // true) gives 1.
  const isOnlyGpu = needsGpu(setting);
  return (
    <FormRows labelWidth={88}>
      <FormRow label="输出分辨率">
        <Choose
          label="输出分辨率"
          choices={offeredResolutions(setting, has4K)}
          value={resolutionType}
          disabled={isLocked}
          onChange={store.chooseResolution}
        />
        {!setting.has1080 && <No1080 />}
        {setting.dynamicResolution && resolutionType === Resolution.RESOLUTION_1080X1920 && (
          <About1080 />
        )}
      </FormRow>
      <FormRow label="帧率">
        <Choose
          label="帧率"
          choices={offeredRates(setting)}
          value={fpsType}
          disabled={isLocked}
          onChange={store.chooseRate}
        />
      </FormRow>
      {setting.showHwEncodeSwitch && (
        <FormRow label="视频编码">
          <Choose
            label="视频编码"
            choices={[
              { value: 0, label: "软编(CPU编码)" },
              { value: 1, label: "硬编(GPU编码)" },
            ]}
            value={Number(setting.openHwEncode || isOnlyGpu)}
            disabled={isLocked || isOnlyGpu || is4K}
            onChange={(chosen) => store.chooseEncoder(chosen === 1)}
          />
        </FormRow>
      )}
    </FormRows>
  );
});

/**
 * Mantine's Select works with strings, so values go in through String and come back through
 * Number. A choice's disabled flag reaches its option through the spread.
 */
export function Choose<Value extends number>(props: {
  label: string;
  choices: readonly Choice<Value>[];
  value: Value;
  disabled?: boolean;
  onChange(value: Value): void;
}) {
  const { label, choices, value, disabled = false, onChange } = props;
  return (
    <Select
      w={180}
      aria-label={label}
      allowDeselect={false}
      disabled={disabled}
      data={choices.map((choice) => ({ ...choice, value: String(choice.value) }))}
      value={String(value)}
      onChange={(chosen) => {
        // Without this check a null would become Number(null), which is 0 and a real value for the
        // encoder.
        if (chosen !== null) onChange(Number(chosen) as Value);
      }}
    />
  );
}

function No1080() {
  return (
    <Popover width={260} withArrow position="bottom">
      <Popover.Target>
        <Button
          variant="subtle"
          color="red"
          size="xs"
          leftSection={<WarningCircleIcon size={18} weight="fill" />}
        >
          开通高清推流
        </Button>
      </Popover.Target>
      <Popover.Dropdown>
        <Text component="h2" fw={600}>
          高清推流
        </Text>
        <Text my={4}>您当前还不满足1080P推流要求</Text>
        <Anchor component="button" size="sm" onClick={() => openHelp(HelpPage.RESOLUTION_1080)}>
          硬件条件不符，去查看文档进行升级
        </Anchor>
      </Popover.Dropdown>
    </Popover>
  );
}

/** The stream's size follows the line; the service says where that is explained. */
function About1080() {
  // Undefined until the service answers, and afterwards too if it fails or gives no href; the
  // popover then has a title and no link.
  const [address, setAddress] = useState<string>();
  // The empty list ties the request to mounting: it goes out when this icon appears, and again if
  // the host leaves 1080P and returns.
  useEffect(() => {
    liveConfigApi.fetchNoticeConfig().then(
      ({ dynamicResolutionTips: tips }) =>
        setAddress((tips as { href?: string } | undefined)?.href),
      (error: unknown) => rendererLogger.info("[GlobalStreamSetting]no tips", error),
    );
  }, []);
  return (
    <Popover width={220} withArrow position="bottom">
      <Popover.Target>
        <IconButton icon={InfoIcon} label="1080P分辨率" color="var(--faint)" />
      </Popover.Target>
      <Popover.Dropdown>
        <Text component="h2" fw={600}>
          1080P分辨率
        </Text>
        {address && (
          <Anchor component="button" size="sm" onClick={() => openExternal(address)}>
            查看详情
          </Anchor>
        )}
      </Popover.Dropdown>
    </Popover>
  );
}
