import { makeAutoObservable } from "mobx";

/** What the program watches for around a live, and what it has found. */
export class ExceptionDetectStore {
  /** How often each tip was shown in this page, by its type. */
  exceptionDetectTipCountMap: Readonly<Record<string, number>> = {};
  /** The review that the host sees when the live is over. */
  reviewData: unknown = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Fetches what to watch for; nothing is watched yet. */
  async updateExceptionDetectConfig(): Promise<void> {}

  setReviewData(data: unknown): void {
    this.reviewData = data;
  }
}
