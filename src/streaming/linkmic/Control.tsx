import type { Icon } from "@phosphor-icons/react";

import { clickLog } from "#renderer/ui/clickLog.ts";

import css from "#streaming/linkmic/Linkmic.module.css";

interface ControlProps {
  icon: Icon;
  /** Of the click in the page's statistics. */
  log: string;
  children: string;
  /** Stands alone at the right. */
  ends?: boolean;
  disabled?: boolean;
  onClick(): void;
}

/** One of the host's own buttons under the pictures of a call. */
export function Control({ icon: Sign, log, children, ends, disabled, onClick }: ControlProps) {
  return (
    <button
      type="button"
      className={css.control}
      data-ends={ends || undefined}
      disabled={disabled}
      onClick={onClick}
      {...clickLog("streaming")(log, log.split("__")[1], children)}
    >
      <Sign size={24} />
      {children}
    </button>
  );
}
