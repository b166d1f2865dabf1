import { makeAutoObservable } from "mobx";

import { ViolationType } from "#renderer/base/tables/stream.ts";

/** A punishment of the live, as it holds in this window. */
export interface Violation {
  type: number;
  isEffect: boolean;
  liveId?: string | undefined;
  /** Viewers hear nothing either. */
  isSilent?: boolean;
  punishId?: string;
  /** Where the service explains it. */
  jumpLink?: string;
  /** By the steady clock; without it the service says when it is over. */
  countdownUntil?: number | undefined;
}

/** What a punishment can take from the host. */
export const ControlledPermission = {
  VOLUME_CHANGE: 0,
  SCENE_EDIT: 1,
} as const;
export type ControlledPermission = (typeof ControlledPermission)[keyof typeof ControlledPermission];

/** What a punished host may not do. `violations.ts` puts a punishment into his programme. */
export class ViolationStore {
  violationData: Violation | undefined;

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
    return permission === ControlledPermission.VOLUME_CHANGE && !violation.isSilent;
  }
}

/** The window has one. */
export const violationStore = new ViolationStore();
