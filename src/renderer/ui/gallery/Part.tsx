import type { ReactNode } from "react";

import css from "#renderer/ui/gallery/Controls.module.css";

export function Part({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section>
      <h2>{name}</h2>
      {children}
    </section>
  );
}

export function Row({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className={css.row}>
      <span className="label">{name}</span>
      <div>{children}</div>
    </div>
  );
}
