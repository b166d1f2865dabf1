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
