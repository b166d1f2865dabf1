/*
 * Runs the diagnosis before a live and keeps its answers. start empties the results and sends the
 * request, take files each answer under its category, and finish settles the final state and
 * reports it. take and finish act only in the RUNNING state, so what comes too late changes
 * nothing. The debounced functions at the end work on the one shared store.
 */
import { debounce } from "lodash-es";
import { makeAutoObservable, observableRef } from "mobx";

import {
  type DetectFinding,
  type DetectRequest,
  type DetectResult,
  DetectMode,
  type DiagnosisCategory,
  DiagnosisState,
} from "#common/diagnosis.ts";
import { isSameString } from "#common/text.ts";
import { detectConfig } from "#pages/roomStatus/roomStatusStore.ts";
import { workbench } from "#pages/roomStatus/workbench.ts";
import { liveDiagnosisDefaults } from "#renderer/diagnosis/liveDiagnosisDefaults.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

const TASK: DetectRequest = { detectMode: DetectMode.DEFAULT, isBatchCallback: true };

/** An examination of everything, category by category. */
export class DiagnosisStore {
  status: DiagnosisState = DiagnosisState.INIT;
  /** The newest answer of each category. */
  results: ReadonlyMap<DiagnosisCategory, DetectResult> = new Map();

  constructor() {
    // results is observed by reference, so it must be replaced, not changed in place. autoBind
    // lets start and finish be handed to debounce as bare functions.
    makeAutoObservable(this, { results: observableRef }, { autoBind: true });
  }

  /** In which order categories are examined and listed. */
  get order(): readonly DiagnosisCategory[] {
    const given = detectConfig.beforeLiveDetectConfig?.options.detectOrders ?? [];
    // An empty configured order counts like a missing one and gives way to the defaults.
    return given.length > 0 ? given : liveDiagnosisDefaults.options.detectOrders;
  }

  /** The first one without an answer; an answer that comes early changes nothing. */
  get current(): DiagnosisCategory | undefined {
    // With the order A, B, C and answers for A and C, this is B.
    return this.order.find((category) => !this.results.has(category));
  }

  findingsOf(category: DiagnosisCategory): readonly DetectFinding[] {
    const tips = this.results.get(category)?.tips ?? [];
    return tips.filter(({ isException }) => isSameString(isException, true));
  }

  get exceptionCount(): number {
    return [...this.results.keys()].flatMap((category) => this.findingsOf(category)).length;
  }

  start(): void {
    // A second start during a run would throw away the answers collected so far.
    if (this.status === DiagnosisState.RUNNING) return;
    this.results = new Map();
    this.status = DiagnosisState.RUNNING;
    monitorHolder.monitor?.sendEvent("zdv_before_live_detect_start_CLK", {
      et: TrackEventType.CLK,
    });
    workbench.say("RUN_BEFORE_LIVE_DETECT", [TASK]);
  }

  take(result: DetectResult): void {
    if (this.status !== DiagnosisState.RUNNING) return;
    // A later answer for the same category replaces the earlier one.
    this.results = new Map([...this.results, [result.mainType, result]]);
    // The run stays open for another second, and a further end message starts that second afresh.
    if (isSameString(result.isEnd, true)) finishSoon(false);
  }

  /** `isForced`: before the engine has come to its end. */
  finish(isForced: boolean): void {
    // Makes a repeated call harmless: one run is settled and reported once.
    if (this.status !== DiagnosisState.RUNNING) return;
    if (isForced) workbench.say("STOP_BEFORE_LIVE_DETECT", []);
    const { exceptionCount, current } = this;
    // Exceptions outweigh everything. Without any, a category still unanswered gives STOPPED, and
    // a full set gives EXCELLENT.
    const clean = current === undefined ? DiagnosisState.EXCELLENT : DiagnosisState.STOPPED;
    this.status = exceptionCount > 0 ? DiagnosisState.ERROR : clean;
    const tips = exceptionCount > 0 ? [...this.results.values()].flatMap((each) => each.tips) : [];
    monitorHolder.monitor?.sendEvent("zdv_before_live_detect_detail", {
      et: TrackEventType.OTHER,
      exceptionCount,
      tipTypes: tips.map(({ tipType }) => tipType).join(","),
      isForce: isForced,
    });
  }

  /** The window closes. */
  leave(): void {
    // A pending finish might not get its turn once the page goes, so the run is settled at once.
    finishSoon.cancel();
    this.finish(true);
  }
}

export const diagnosisStore = new DiagnosisStore();

/**
 * The first call runs immediately; further ones are swallowed until a second has passed without
 * any.
 */
const ONCE = { leading: true, trailing: false };
export const startOnce = debounce(diagnosisStore.start, 1000, ONCE);
/** Answers that come in another order are still heard. */
export const finishSoon = debounce(diagnosisStore.finish, 1000);
