import { Popover } from "@mantine/core";
import { useThrottledCallback } from "@mantine/hooks";
import type { ReactElement } from "react";

import {
  type ColorPickerPanelProps,
  type PickedColor,
  ZdvColorPicekerPanel,
} from "#renderer/ui/ColorPickerPanel.tsx";

/** Each pick reaches other windows: four a second are enough to follow a moving pointer. */
const PICK_EVERY = 250;

/** Opens the colour panel beside what it is put around, a button. */
export function ColorPopover(props: {
  color?: ColorPickerPanelProps["color"];
  mode?: NonNullable<ColorPickerPanelProps["mode"]>;
  onPick(picked: PickedColor): void;
  children: ReactElement<{ onClick?: () => void }>;
}) {
  const pick = useThrottledCallback(props.onPick, PICK_EVERY);
  return (
    <Popover position="bottom-start" trapFocus>
      <Popover.Target>{props.children}</Popover.Target>
      <Popover.Dropdown p="sm">
        <ZdvColorPicekerPanel
          color={props.color}
          {...(props.mode && { mode: props.mode })}
          onChangeComplete={pick}
        />
      </Popover.Dropdown>
    </Popover>
  );
}
