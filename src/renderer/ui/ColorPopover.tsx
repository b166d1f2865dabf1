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

/** In a low window it lies over its button rather than outside. */
const WITHIN_WINDOW = { shift: { crossAxis: true, padding: 8 } };

/** Opens the colour panel beside what it is put around, a button. */
export function ColorPopover(props: {
  color?: ColorPickerPanelProps["color"];
  onPick(picked: PickedColor): void;
  children: ReactElement<{ onClick?: () => void }>;
}) {
  const pick = useThrottledCallback(props.onPick, PICK_EVERY);
  return (
    <Popover position="bottom-start" middlewares={WITHIN_WINDOW} trapFocus>
      <Popover.Target>{props.children}</Popover.Target>
      <Popover.Dropdown p="sm">
        <ZdvColorPicekerPanel color={props.color} onChangeComplete={pick} />
      </Popover.Dropdown>
    </Popover>
  );
}
