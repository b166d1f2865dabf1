import type {
  DetectMode,
  DiagnosisCategory,
  DiagnosisItem,
  DiagnosisSolutionAction,
  DiagnosisTipType,
} from "#common/diagnosis/liveDiagnosisTypes.ts";

/** What a check that somebody asks for is told, and what it answers. Numbers may come as texts. */

export interface DetectRequest {
  /** Said again in every answer. */
  readonly detectMode?: DetectMode;
  /** Callers name it; each category is answered as soon as it is examined. */
  readonly isBatchCallback?: boolean;
  /** The one camera to examine; absent: all that are shown. */
  readonly cameraUUid?: string | undefined;
  /** Absent: everything. */
  readonly detectTypes?: readonly {
    readonly mainType: DiagnosisCategory;
    /** Absent or empty: all checks of the category. */
    readonly subTypes?: readonly { readonly type: DiagnosisItem }[];
  }[];
}

/** One category's findings. */
export interface DetectResult {
  readonly detectMode: DetectMode;
  readonly mainType: DiagnosisCategory;
  /** No other answer follows. */
  readonly isEnd: boolean;
  readonly tips: readonly DetectFinding[];
}

export interface DetectFinding {
  readonly tipType: DiagnosisTipType | string;
  /** False: this was examined and is well. */
  readonly isException: boolean | string;
  readonly args?: {
    /** Fill the description's placeholders in turn. */
    readonly names?: readonly string[];
    /** Details of the check; a record or its JSON. */
    readonly data?: unknown;
    readonly actions?: readonly SolutionAction[];
  };
}

/** What mends a finding. The engine gets the record whole where the program does not act itself. */
export interface SolutionAction {
  readonly actionType?: DiagnosisSolutionAction | string | undefined;
  /** Of a source or of its sound. */
  readonly uuid?: string;
  readonly param?: unknown;
  readonly [field: string]: unknown;
}

/** What came of it, as far as it is known at once. */
export interface OptimizeOutcome {
  readonly content: string;
  readonly success: boolean;
}
