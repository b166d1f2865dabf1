import type { ReactNode } from "react";

import { CommonModalHeader, type CommonModalHeaderProps } from "#renderer/ui/CommonModalHeader.tsx";

/** A tool window: its head, and the page's content in what is left of the height. */
export function WindowFrame({
  rootClassName = "",
  children,
  ...header
}: CommonModalHeaderProps & { rootClassName?: string; children: ReactNode }) {
  return (
    <div className={`window ${rootClassName}`}>
      <CommonModalHeader {...header} />
      {children}
    </div>
  );
}
