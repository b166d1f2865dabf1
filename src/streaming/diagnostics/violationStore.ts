import { makeAutoObservable } from "mobx";

/** A punishment of the live, as the service tells it. */
export interface Violation {
  type: number;
  isEffect: boolean;
  [field: string]: unknown;
}

/** What a punished host may not do; nothing is enforced in the picture yet. */
export class ViolationStore {
  violationData: Violation | undefined = undefined;
  /** The dialog that told the host of it. */
  violationDialogId: number | undefined = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  setViolationData(violation: Violation | undefined): void {
    this.violationData = violation;
  }
}

/** The window has one. */
export const violationStore = new ViolationStore();
