import { makeAutoObservable } from "mobx";

import { isSameString } from "#common/textForm.ts";
import { ViolationType } from "#renderer/base/tables/stream.ts";

/** A punishment of the live, as the service tells it. */
export interface Violation {
  type: number;
  isEffect: boolean;
  [field: string]: unknown;
}

/** What a punishment can take from the host. */
export const ControlledPermission = {
  VOLUME_CHANGE: 0,
  SCENE_EDIT: 1,
} as const;
export type ControlledPermission = (typeof ControlledPermission)[keyof typeof ControlledPermission];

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

  /** A live that viewers see as a black picture stays as it is, and as silent as it has been made. */
  allows(permission: ControlledPermission): boolean {
    const violation = this.violationData;
    if (!violation?.isEffect || violation.type !== ViolationType.BLACK_SCREEN_SLIENT) return true;
    const isSilent = isSameString(violation["isSilent"], true);
    return permission === ControlledPermission.VOLUME_CHANGE && !isSilent;
  }
}

/** The window has one. */
export const violationStore = new ViolationStore();
