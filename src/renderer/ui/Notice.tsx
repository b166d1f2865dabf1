import { Anchor } from "@mantine/core";
import { InfoIcon, XIcon } from "@phosphor-icons/react";

import type { clickLog } from "#renderer/ui/clickLog.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#renderer/ui/Notice.module.css";

/** A hint that can be read, followed or closed for good. One line, never a box that shouts. */
export function Notice(props: {
  children: string;
  action?: string;
  onAction?(): void;
  /** Of `clickLog`, for the action. */
  mark?: ReturnType<ReturnType<typeof clickLog>>;
  onClose?(): void;
}) {
  return (
    <div className={css.notice}>
      <InfoIcon size={18} />
      <Cut className="grow">{props.children}</Cut>
      {props.action && (
        <Anchor component="button" size="sm" onClick={props.onAction} {...props.mark}>
          {props.action}
        </Anchor>
      )}
      {props.onClose && <IconButton icon={XIcon} label="关闭" onClick={props.onClose} />}
    </div>
  );
}
