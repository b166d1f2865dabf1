import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

/** Tells the service how one component of a page is used; silent where the page has no monitoring. */
export function componentTracker(name: string) {
  const send = (et: TrackEventType) => (params: Readonly<Record<string, unknown>>) =>
    monitorHolder.monitor?.sendEvent(name, { ...params, et });
  const sendExp = send(TrackEventType.EXP);
  return {
    sendPV: () => sendExp({}),
    sendExp,
    sendClk: send(TrackEventType.CLK),
    sendOther: send(TrackEventType.OTHER),
  };
}
