import { Fields } from "#pages/controls/Fields.tsx";
import { Presses } from "#pages/controls/Presses.tsx";
import { Signals } from "#pages/controls/Signals.tsx";
import { Words } from "#pages/controls/Words.tsx";

import css from "#pages/controls/Controls.module.css";

/** Every control that windows are built from, in its states: one look at how they go together. */
export function Controls() {
  return (
    <div className="window">
      <main className={css.sheet}>
        <Signals />
        <Presses />
        <Fields />
        <Words />
      </main>
    </div>
  );
}
