import type { ReactNode, Ref } from "react";

import { Hint } from "#renderer/ui/Hint.tsx";

import css from "#renderer/ui/FormRow.module.css";

/** A setting of a tool window: its name at the left, its control in the window's one column of controls. */
export function FormRow(props: { label: string; hint?: string; children?: ReactNode }) {
  const { label, hint, children } = props;
  return (
    <div className={css.row}>
      <span className="label">
        {label}
        <Hint>{hint}</Hint>
      </span>
      <div className={css.control}>{children}</div>
    </div>
  );
}

/** The rows of a panel, one under the other. Scrolls by itself where the window is too low. */
export function FormRows(props: {
  /** In pixels, where names are longer than usual. */
  labelWidth?: number;
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}) {
  const { labelWidth, ref, children } = props;
  const style = labelWidth === undefined ? {} : { "--label-width": `${labelWidth}px` };
  return (
    <div ref={ref} className={css.rows} style={style}>
      {children}
    </div>
  );
}
