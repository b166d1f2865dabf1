import { Button } from "@mantine/core";
import { ArrowCounterClockwiseIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import { logged } from "#pages/sourceEdit/logged.ts";
import { MainSwitch } from "#renderer/ui/MainSwitch.tsx";

/** The first row of a tab: what switches all of it on, and what brings its first values back. */
export function SwitchRow(props: {
  label: string;
  isOn: boolean;
  onToggle(isOn: boolean): void;
  onReset?: () => void;
  /** By which the page's analytics knows the tab and its switch. */
  names: readonly [tab: string, control: string];
  children?: ReactNode;
}) {
  const { label, isOn, onToggle, onReset, names, children } = props;
  const [tab, control] = names;
  return (
    <MainSwitch {...{ label, isOn, onToggle }} logged={logged(`${tab}__${control}`, control)}>
      {onReset && (
        <Button
          variant="subtle"
          color="gray"
          size="xs"
          disabled={!isOn}
          leftSection={<ArrowCounterClockwiseIcon size={16} />}
          onClick={onReset}
          {...logged(`${tab}__chongZhi`, "chongZhi", "重置")}
        >
          重置
        </Button>
      )}
      {children}
    </MainSwitch>
  );
}
