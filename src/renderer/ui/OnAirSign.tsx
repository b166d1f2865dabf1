import { EyeSlashIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import css from "#renderer/ui/OnAirSign.module.css";

/**
 * The only red surface of the program: the picture is on air. It never moves, and turns grey when the
 * push stops.
 */
export function OnAirSign({ paused, children }: { paused?: boolean; children: ReactNode }) {
  return (
    <div className={css.onAir} data-paused={paused || undefined}>
      <i />
      {children}
    </div>
  );
}

/** Stands in its place where only the host sees his live: no red, for no viewer is there. */
export function OnlyHimself({ isOn, children }: { isOn: boolean; children?: ReactNode }) {
  return (
    <div className={css.onAir} data-private={isOn ? "on" : "off"}>
      <EyeSlashIcon size={20} />
      仅自己可见
      {children}
    </div>
  );
}

/**
 * The line round exactly the picture that viewers see: of a lost stream only its corners stay. It lies beneath
 * the live pictures, and so beneath the handles of what is selected in them.
 */
export type OnAirMark = "public" | "private" | "trouble" | undefined;
export function OnAirLine({ state }: { state: OnAirMark }) {
  return state && <i className={css.line} data-state={state} />;
}
