import { PatientSender } from "#telemetry/main/patientSender.ts";
import {
  getSendInfo,
  type MonitorConfig,
  toQueryParams,
  VexoCore,
} from "#telemetry/monitor/vexoCore.ts";

/** The monitor of a process without pages; `install` starts it. */
export function createVexoMonitor(config: MonitorConfig = {}): VexoCore {
  const monitor = new VexoCore(config);
  const sender = new PatientSender(); // a lost record about errors must not become the next error
  monitor.send = (record) => {
    const { TALLYX_URL: address } = getSendInfo(record["type"], config.tallyxUrl);
    const gokey = toQueryParams(record, true);
    sender.send(address, JSON.stringify({ gmkey: "OTHER", gokey, logtype: "2" }));
  };
  return monitor;
}
