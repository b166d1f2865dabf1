import { Tooltip, type TooltipProps } from "@mantine/core";
import { useState } from "react";

const OPEN = "[data-expanded], [aria-haspopup][aria-expanded=true]";

/** Says what a control is. Who has pressed it knows, and wants to see what it opens. */
export function Tip(props: TooltipProps) {
  const [isUsed, setUsed] = useState(false);
  return (
    <Tooltip
      {...props}
      disabled={isUsed || Boolean(props.disabled)}
      onPointerDown={() => setUsed(true)}
      onPointerEnter={({ currentTarget }) => setUsed(currentTarget.matches(OPEN))}
    />
  );
}
