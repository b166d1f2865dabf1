interface TimerFont {
  size: number;
  color: string;
  alpha: number;
}

/** A countdown that is painted as a picture. */
export interface TimerPainterConfig {
  title: string;
  titlePosition: "left" | "right" | "top" | "bottom";
  titleFont: TimerFont;
  timeFont: TimerFont;
  backgroundColor: string;
  /** Milliseconds since 1970. */
  targetTimestamp: number;
  showGMTTime: boolean;
  ticking: boolean;
  /** Given the file of each new picture. */
  onTick(file: string): void;
  onFinished?: (() => void) | undefined;
  symbolImage?: string | undefined;
  imageOffset: { left: number; top: number; width: number; height: number };
  textOffset?: { left: number; top: number } | undefined;
}

const font: TimerFont = { size: 20, color: "#ff0040", alpha: 1 };

export const DEFAULT_TIMER_CONFIG: Readonly<TimerPainterConfig> = {
  title: "",
  titlePosition: "left",
  titleFont: font,
  timeFont: font,
  backgroundColor: "rgba(0,0,0,0)",
  targetTimestamp: Date.now() + 10_000,
  showGMTTime: false,
  onTick() {},
  ticking: false,
  imageOffset: { left: -1, top: -1, width: 0, height: 0 },
};

/** Paints a countdown once a second. */
export class TimerPainter {
  config: TimerPainterConfig;

  constructor(config: Partial<TimerPainterConfig> = {}) {
    this.config = { ...DEFAULT_TIMER_CONFIG, ...config };
  }

  updateConfig(changes: Partial<TimerPainterConfig>): void {
    this.config = { ...this.config, ...changes };
  }

  clear(): void {
    this.config.ticking = false;
  }
}
