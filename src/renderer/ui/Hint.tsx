import { Tooltip } from "@mantine/core";
import { InfoIcon } from "@phosphor-icons/react";

import css from "#renderer/ui/Hint.module.css";

/** Beside a word: what it means. What follows from a setting is written below it. */
export function Hint({ children }: { children: string | undefined }) {
  if (!children) return null;
  return (
    <Tooltip
      label={children}
      multiline
      maw={280}
      events={{ hover: true, focus: true, touch: true }}
      style={{ whiteSpace: "pre-line" }}
    >
      <InfoIcon size={16} className={css.hint} role="img" aria-label={children} tabIndex={0} />
    </Tooltip>
  );
}
