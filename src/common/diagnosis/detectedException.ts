export interface TipTag {
  label: string;
  type?: string;
}

/** What the program can mend by itself. */
export interface AutoOptimizeAction {
  /** Of a source or of its sound. */
  uuid?: string;
  type?: unknown;
  param?: unknown;
}

/** What went wrong while a live runs, as the engine says it. Numbers may come as texts. */
export interface DetectedException {
  type?: number | string;
  /** Milliseconds. */
  timestamp?: number | string;
  data?: {
    tips_type?: number | string;
    /** One that is not stands for itself, however alike another is. */
    unique?: unknown;
    title?: string;
    desc?: string;
    tags?: readonly TipTag[];
    args?: { names?: readonly string[]; actions?: readonly AutoOptimizeAction[] };
  };
}
