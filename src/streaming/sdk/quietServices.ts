import type { EngineServices } from "#streaming/sdk/services.ts";

/** For an engine with nothing above it: nobody is told, and no second stream ever runs. */
export const quietServices: EngineServices = {
  toast: { info() {}, error() {}, close() {} },
  record() {},
  setMonitorDimension() {},
  reportCostReduction() {},
  logOperation() {},
  isDelayStreamEnabled: () => false,
  leaveAir() {},
  tryStopPureStream() {},
  checkPureStreamDropRate() {},
  setCameraGreenScreenByRtc() {},
  checkSourceAdaptSize() {},
};
