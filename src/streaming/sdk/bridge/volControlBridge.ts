/*
 * Wraps the engine's volume control for one sound source. Simple operations are forwarded by the
 * base class, while the getters written out here turn the engine's JSON text into records through
 * `recordIn`. `Release` ends the control's use: it clears the callback from the shared registry,
 * then frees the native object.
 */
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { NativeVolControl } from "#platform/media/client/nativeVolControl.ts";
import { client } from "#platform/media/client/pageClient.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { callbackRegistry } from "#streaming/sdk/bridge/callbackRegistry.ts";
import { bridgeOver } from "#streaming/sdk/bridge/nativeBridge.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";

/**
 * The function in second place supplies the control's id, or empty text without a native control;
 * `Release` clears callbacks by the same id.
 */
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

  GetVolume(): SoundRecord["info"] {
    return recordIn(this.nativeIns?.GetVolume());
  }

  GetVolLevels(): { readonly peak?: number; readonly peakHold?: number } {
    return recordIn(this.nativeIns?.GetVolLevels());
  }

  GetSyncOffset(): SoundRecord["syncOffset"] {
    return recordIn(this.nativeIns?.GetSyncOffset());
  }

  GetBalance(): SoundRecord["balance"] {
    return recordIn(this.nativeIns?.GetBalance());
  }

  GetMonitoringType(): SoundRecord["audioMonitoring"] {
    return recordIn(this.nativeIns?.GetMonitoringType());
  }

  Release(): void {
    // Has to come before the native release, because the id is asked of the native control.
    callbackRegistry.removeCallbacksByUuid(this.GetUUID(), false, [
      NativeCallbackType.INVALUED_VOLUME_INVOKE,
    ]);
    this.nativeIns?.Release();
  }
}

/** The engine's own records: their members are what it writes. Empty while nothing can be read. */
function recordIn(text: string | undefined): object {
  // Callers can read members without a check: if the control is missing or the text yields
  // nothing, they find undefined.
  return (safeJsonParse(text) as object | undefined) ?? {};
}
