import { Button } from "@mantine/core";
import { ArrowsClockwiseIcon, WarningCircleIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import css from "#renderer/ui/Empty.module.css";

/** Nothing here yet: a small drawing, what is missing, and the way on. */
export function Empty(props: { picture?: ReactNode; children: ReactNode; action?: ReactNode }) {
  return (
    <div className={css.empty}>
      {props.picture}
      <p>{props.children}</p>
      {props.action}
    </div>
  );
}

/** A whole part could not be loaded. */
export function Failed({ children, onRetry }: { children: ReactNode; onRetry(): void }) {
  return (
    <Empty
      picture={<WarningCircleIcon size={40} weight="fill" color="var(--danger)" />}
      action={
        <Button leftSection={<ArrowsClockwiseIcon size={16} />} onClick={onRetry}>
          重试
        </Button>
      }
    >
      {children}
    </Empty>
  );
}
