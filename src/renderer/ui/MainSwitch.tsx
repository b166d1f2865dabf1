import { Switch } from "@mantine/core";
import type { Icon } from "@phosphor-icons/react";
import { type ReactNode, useId } from "react";

import css from "#renderer/ui/MainSwitch.module.css";

/**
 * What turns a window or a tab on: its name at the left, the switch at the right edge, what else the row offers
 * between them. Only the name and the switch take the press. With a sign it leads its window.
 */
export function MainSwitch(props: {
  label: string;
  isOn: boolean;
  onToggle(isOn: boolean): void;
  sign?: Icon;
  hint?: string;
  /** Labels for the page's analytics. */
  logged?: object;
  children?: ReactNode;
}) {
  const { label, isOn, onToggle, sign: Sign, hint, logged, children } = props;
  const id = useId();
  return (
    <div className={css.main} data-on={isOn || undefined} data-leads={Sign ? true : undefined}>
      {Sign && (
        <i>
          <Sign size={24} weight={isOn ? "fill" : "regular"} />
        </i>
      )}
      <div className="grow">
        <label htmlFor={id}>{label}</label>
        {hint && <p className="label">{hint}</p>}
      </div>
      {children}
      <Switch
        id={id}
        checked={isOn}
        onChange={({ currentTarget }) => onToggle(currentTarget.checked)}
        {...logged}
      />
    </div>
  );
}

/** What it turns on. Off, all of it stays in its place without colour: the host sees what there is. */
export function Switched({ isOn, children }: { isOn: boolean; children: ReactNode }) {
  return (
    <fieldset className={css.switched} inert={!isOn}>
      {children}
    </fieldset>
  );
}
