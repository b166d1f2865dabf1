import { IpcChannel } from "#common/ipcChannel.ts";
import { sayToWorkbench } from "#renderer/base/workbench.ts";

interface Event {
  /** "2101" for what the host does, "2201" for what he is shown. */
  readonly event_id?: "2101" | "2201";
  readonly page_name?: string;
  /** Of a few events: these stand beside the details. */
  readonly args?: object;
  /** How the service collects it. */
  readonly type?: "OriginalEvent" | "PageButtonClicked";
  /** It counts only in a live. */
  readonly needLive?: boolean;
}

/** For the service's statistics. The workbench adds who the host is, and his live. */
export function sendUsage(arg1: string, details: object = {}, event: Event = {}): void {
  const { event_id = "2101", page_name = "Page_Trace_Anchor_Live", args } = event;
  const { type = "OriginalEvent", needLive = false } = event;
  const info = { event_id, page_name, arg1, ...(args && { args }), monitor_map_info: details };
  sayToWorkbench(IpcChannel.SEND_YQ_LOG, { info, type, needLive });
}
