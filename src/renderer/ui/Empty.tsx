import { Button } from "@mantine/core";
import { ArrowsClockwiseIcon, type Icon, WarningCircleIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import waiting from "#renderer/ui/art/waiting.svg";

import css from "#renderer/ui/Empty.module.css";

/** Nothing here yet: a small drawing or at least a sign, what is missing, and the way on. */
export function Empty(
  props: { children: ReactNode; action?: ReactNode } & ({ picture: ReactNode } | { sign: Icon }),
) {
  return (
    <div className={css.empty}>
      {"sign" in props ? <props.sign size={40} color="var(--faint)" /> : props.picture}
      <p>{props.children}</p>
      {props.action}
    </div>
  );
}

/** What belongs to a live, as long as there is none. */
export function NoLive() {
  return <Empty picture={<img src={waiting} alt="" />}>未选择场次或直播已结束</Empty>;
}

/** A whole part could not be loaded. */
export function Failed({
  children,
  onRetry,
  retry = "重试",
}: {
  children: ReactNode;
  onRetry(): void;
  retry?: string;
}) {
  return (
    <Empty
      picture={<WarningCircleIcon size={40} weight="fill" color="var(--danger)" />}
      action={
        <Button leftSection={<ArrowsClockwiseIcon size={16} />} onClick={onRetry}>
          {retry}
        </Button>
      }
    >
      {children}
    </Empty>
  );
}
