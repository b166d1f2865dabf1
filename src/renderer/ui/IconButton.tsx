import { ActionIcon, type ActionIconProps } from "@mantine/core";
import type { Icon } from "@phosphor-icons/react";
import type { ComponentPropsWithRef } from "react";

import { Tip } from "#renderer/ui/Tip.tsx";

const SIGN = { xs: 18, sm: 20, lg: 24 } as const;

interface IconButtonProps
  extends
    Omit<ActionIconProps, "size" | "color" | "variant">,
    Omit<ComponentPropsWithRef<"button">, keyof ActionIconProps> {
  icon: Icon;
  /** Says what it does, to the pointer and to a screen reader. */
  label: string;
  /** 28 px inside rows, 36 by itself, 48 in the footer of the workbench. */
  size?: keyof typeof SIGN;
  /** What it stands for is on: its sign is filled. */
  on?: boolean | undefined;
  raised?: boolean | undefined;
  color?: string | undefined;
}

export function IconButton(props: IconButtonProps) {
  const { icon: Sign, label, size = "xs", on, raised, color, ...others } = props;
  return (
    <Tip label={label}>
      <ActionIcon
        size={size}
        variant={raised ? "default" : "subtle"}
        aria-label={label}
        {...others}
      >
        <Sign size={SIGN[size]} weight={on ? "fill" : "regular"} color={color ?? "currentColor"} />
      </ActionIcon>
    </Tip>
  );
}
