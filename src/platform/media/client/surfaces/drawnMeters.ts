import type { Levels } from "#platform/media/client/levels.ts";
import type { Mirror } from "#platform/media/client/mirror.ts";
import type { Meters } from "#platform/media/programme/programme.ts";

/** Level meters that the engine draws into a page. */
export const NativeRenderKind = {
  OVLIVE_NR_VOLUME_CONTROL: 0,
  OVLIVE_NR_VOLUME_ICON: 1,
} as const;
export type NativeRenderKind = (typeof NativeRenderKind)[keyof typeof NativeRenderKind];

type Area = Meters["areas"][number];

/** The levels that a window's page shows, each in its rectangle, following the sound itself. */
export class DrawnMeters {
  readonly #layer: HTMLElement;
  readonly #levels: Levels;
  readonly #bars = new Map<Area, HTMLElement>();
  #shown: Mirror["state"]["programme"]["meters"] = {};
  #frame = 0;

  constructor(layer: HTMLElement, levels: Levels) {
    this.#layer = layer;
    this.#levels = levels;
  }

  update({ state, window }: Mirror): void {
    const { meters } = state.programme;
    if (meters === this.#shown) return;
    this.#shown = meters;
    this.#clear();
    for (const { kind, areas } of Object.values(meters).filter((one) => one.window === window)) {
      for (const area of areas) if (!area.hide) this.#bars.set(area, this.#newBar(area, kind));
    }
    if (this.#bars.size > 0) this.#draw();
  }

  /** An icon fills from below, a meter from the left. */
  #newBar({ left, top, right, bottom }: Area, kind: number): HTMLElement {
    const isIcon = kind === NativeRenderKind.OVLIVE_NR_VOLUME_ICON;
    const bar = document.createElement("div");
    bar.dataset["side"] = isIcon ? "top" : "right";
    Object.assign(bar.style, {
      position: "absolute",
      left: `${left}px`,
      top: `${top}px`,
      width: `${right - left}px`,
      height: `${bottom - top}px`,
      background: isIcon
        ? "var(--ok)"
        : "linear-gradient(to right, var(--ok) 70%, var(--warn) 90%, var(--danger))",
    });
    this.#layer.append(bar);
    return bar;
  }

  #draw(): void {
    for (const [{ uuid }, bar] of this.#bars) {
      const [peak] = this.#levels.of(uuid);
      const rest = `${100 - 100 * Math.min(1, peak)}%`;
      bar.style.clipPath =
        bar.dataset["side"] === "top" ? `inset(${rest} 0 0 0)` : `inset(0 ${rest} 0 0)`;
    }
    this.#frame = requestAnimationFrame(() => this.#draw());
  }

  #clear(): void {
    cancelAnimationFrame(this.#frame);
    for (const bar of this.#bars.values()) bar.remove();
    this.#bars.clear();
  }

  close(): void {
    this.#clear();
  }
}
