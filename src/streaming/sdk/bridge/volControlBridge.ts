import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { NativeVolControl } from "#platform/media/client/nativeVolControl.ts";
import { client } from "#platform/media/client/pageClient.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { callbackRegistry } from "#streaming/sdk/bridge/callbackRegistry.ts";
import { bridgeOver } from "#streaming/sdk/bridge/nativeBridge.ts";

/** What the mixer's panels read; empty while nothing can be read. */
export interface VolumeInfo {
  readonly volume?: number;
  readonly volume_minimum?: number;
  readonly volume_maximum?: number;
}
export interface VolumeLevels {
  readonly peak?: number;
  readonly peakHold?: number;
}
export interface SyncOffset {
  readonly cur_sync?: number;
  readonly minimum?: number;
  readonly maximum?: number;
}
export interface Balance {
  readonly balance?: number;
  readonly minimum?: number;
  readonly maximum?: number;
}
export interface Monitoring {
  readonly monitor_value?: number;
  readonly monitor_item?: readonly { type: number; desc: string }[];
}

const VolControlOperations = bridgeOver<NativeVolControl>()(
  {
    forward: [
      "GetVolName",
      "GetMuted",
      "SetMuted",
      "SetVolume",
      "GetSourceType",
      "GetIconType",
      "SetSyncOffset",
      "SetBalance",
      "SetMonitoringType",
      "IsForceMono",
      "ForceMono",
      "GetUseDeviceTiming",
      "SetUseDeviceTiming",
      "IsDefaultDevice",
      "GetDeviceList",
      "ChangeDevice",
      "GetUUID",
    ],
    callbacks: { SetInvaluedInvokeCallback: NativeCallbackType.INVALUED_VOLUME_INVOKE },
    absent: ["VolSource"],
  },
  (bridge) => bridge.nativeIns?.GetUUID() ?? "",
);

export class VolControlBridge extends VolControlOperations {
  constructor(sourceUuid: string) {
    super(client.newVolControl(sourceUuid));
  }

  GetVolume(): VolumeInfo {
    return recordIn(this.nativeIns?.GetVolume());
  }

  GetVolLevels(): VolumeLevels {
    return recordIn(this.nativeIns?.GetVolLevels());
  }

  GetSyncOffset(): SyncOffset {
    return recordIn(this.nativeIns?.GetSyncOffset());
  }

  GetBalance(): Balance {
    return recordIn(this.nativeIns?.GetBalance());
  }

  GetMonitoringType(): Monitoring {
    return recordIn(this.nativeIns?.GetMonitoringType());
  }

  Release(): void {
    callbackRegistry.removeCallbacksByUuid(this.GetUUID(), false, [
      NativeCallbackType.INVALUED_VOLUME_INVOKE,
    ]);
    this.nativeIns?.Release();
  }
}

/** The engine's own records: their members are what it writes. */
function recordIn(text: string | undefined): object {
  return (safeJsonParse(text) as object | undefined) ?? {};
}
