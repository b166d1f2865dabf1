import type { ReactNode } from "react";

import css from "#renderer/ui/OnAir.module.css";

/**
 * The only red surface of the program: the picture is on air. It never moves, and turns grey when the
 * push stops.
 */
export function OnAir({ paused, children }: { paused?: boolean; children: ReactNode }) {
  return (
    <div className={css.onAir} data-paused={paused || undefined}>
      <i />
      {children}
    </div>
  );
}

/**
 * The line round exactly the picture that viewers see: of a lost stream only its corners stay. It lies beneath
 * the live pictures, and so beneath the handles of what is selected in them.
 */
export function OnAirLine({ state }: { state: "true" | "trouble" | undefined }) {
  return state && <i className={css.line} data-trouble={state === "trouble" || undefined} />;
}
