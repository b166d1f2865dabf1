/*
 * Turns plain functions that take the engine as their first argument into methods of an engine
 * class. The table gives each function its method name, a mapped type derives the signatures
 * without the engine argument, and a loop puts a forwarding method for each entry on the prototype
 * of an empty subclass. The exported constructor is cast, so that its instances show both the
 * model's members and these methods.
 */
import { setMobileCameraStateCallback, setUpCamera } from "#streaming/sdk/cameraFilters.ts";
import { EngineModel } from "#streaming/sdk/engineModel.ts";
import { reportLayout } from "#streaming/sdk/layoutReport.ts";
import { takePureState, takeState } from "#streaming/sdk/pushStream.ts";
import * as requests from "#streaming/sdk/requests.ts";
import {
  restoreSceneList,
  restoreScenes,
  restoreSounds,
  restoreSource,
} from "#streaming/sdk/restoreScenes.ts";
import { sendDecoration, sendPerformance } from "#streaming/sdk/roomStatistics.ts";
import {
  basicLogInfo,
  pushFeature,
  sendPcBasicLog,
  sendPureLog,
  sendPvLog,
  sendStartTimes,
  sendStreamActionLog,
} from "#streaming/sdk/usageReports.ts";

/** Operations with rules of their own, by the function that carries them out for an engine. */
const rules = {
  ...requests,
  restoreSceneCacheOrAutoSource: restoreScenes,
  restoreSceneCache: restoreSceneList,
  restoreSourceCache: restoreSource,
  restoreAudioSourceCache: restoreSounds,
  streamStateHandler: takeState,
  pureStreamStateHandler: takePureState,
  batchSendLogs: sendPerformance,
  reportAIState: sendDecoration,
  collectSourceInfoToReport: reportLayout,
  setUpCamera,
  setMobileCameraStateCallback,
  sendPureLog,
  sendPvLog,
  sendStreamActionLog,
  sendAppStartAndInitSdkTimeLog: sendStartTimes,
  sendPcBacisLog: sendPcBasicLog,
  getBasicLogInfo: basicLogInfo,
  getPushFeature: pushFeature,
} as const;

/**
 * An entry that cannot take an engine as its first argument becomes `never`, so a call to it does
 * not compile.
 */
type Rules = {
  [Name in keyof typeof rules]: (typeof rules)[Name] extends (
    streamSdk: EngineModel,
    ...args: infer Args
  ) => infer Result
    ? (...args: Args) => Result
    : never;
};

/**
 * Stays abstract: the model's abstract `collectSourceInfoToReport` and `setUpCamera` arrive only
 * at run time, through the loop below.
 */
abstract class WithRules extends EngineModel {}
for (const [name, rule] of Object.entries(rules)) {
  Object.defineProperty(WithRules.prototype, name, {
    value(this: EngineModel, ...args: unknown[]): unknown {
      // `engine.getPushFeature()` thus runs `pushFeature(engine)`. The engine comes from `this`,
      // so a method taken off its object would pass undefined instead.
      return Reflect.apply(rule, undefined, [this, ...args]);
    },
    writable: true,
    configurable: true,
  });
}

/** All of the engine that needs no place in its class. */
export const EngineOperations = WithRules as unknown as abstract new (
  ...start: ConstructorParameters<typeof EngineModel>
) => EngineModel & Rules;
