/*
 * Wraps one of the engine's filters, new or existing, and manages the functions it calls back.
 * Plain operations are forwarded by the table, while callbacks are registered here, since each
 * also needs a code that the table's own registering does not pass. The registry files them under
 * the filter's uuid, and releasing the filter clears them by that uuid.
 */
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import { client } from "#platform/media/client/pageClient.ts";
import {
  type Callback,
  callbackRegistry,
  type CallbackOptions,
} from "#streaming/sdk/bridge/callbackRegistry.ts";
import { bridgeOver } from "#streaming/sdk/bridge/nativeBridge.ts";

/** What a filter's callback carries. */
export const FilterCallbackType = {
  OVLIVE_QSTBEAUTY_YQ: 0,
  OVLIVE_QSTBEAUTY_BIZ_DATA: 1,
  OVLIVE_GREEN_SCREEN_CALLBACK: 2,
  OVLIVE_AFTER_QSTBEAUTY_SHARED_MEMORY: 3,
} as const;
export type FilterCallbackType = (typeof FilterCallbackType)[keyof typeof FilterCallbackType];

/**
 * Release forgets callbacks of these types only; one registered under another type stays in the
 * registry.
 */
const callbackTypes = [
  NativeCallbackType.FILTER_YQ_CALLBACK,
  NativeCallbackType.FILTER_BIZEDATA_CALLBACK,
  NativeCallbackType.FILTER_CHROMA_KEY_CALLBACK,
];

const FilterOperations = bridgeOver<NativeFilter>()({
  forward: [
    "GetProperty",
    "MoveOrder",
    "GetDefaultKeyValueSettings",
    "GetSettings",
    "SetSettings",
    "SetMeanwhile",
    "SetFilterCallbackData",
    "SetVisible",
    "Visible",
    "GetName",
    "Id",
    "BindSource",
    "UnBindSource",
    "GetUUID",
  ],
});

export class FilterBridge extends FilterOperations {
  /**
   * With a native filter given, type and name are not used.
   */
  constructor(type: string, name: string, native?: NativeFilter) {
    super(native ?? client.newFilter(type, name));
  }

  SetFilterSharedMemoryEnable(_code: number, enable: boolean, area: string) {
    const code = FilterCallbackType.OVLIVE_AFTER_QSTBEAUTY_SHARED_MEMORY;
    return this.nativeIns?.SetFilterSharedMemoryEnable(code, enable, area);
  }

  RegisterFilterCallback(
    code: FilterCallbackType,
    callback: Callback,
    options: CallbackOptions & { readonly callbackType: NativeCallbackType },
  ): void {
    // With key "a", type 5 and uuid "u" this gives "NativeUuid_{u}_NativeType_{5}_a". It has to
    // come after the spread below, or the caller's bare key would replace it.
    const key = callbackRegistry.generateKey(options.key, options.callbackType, this.GetUUID());
    callbackRegistry.registerCallback(callback, { ...options, key });
    this.nativeIns?.RegisterFilterCallback(code, callback, key);
  }

  Release(): void {
    // The uuid comes from the native filter, so it is read before that is released.
    callbackRegistry.removeCallbacksByUuid(this.GetUUID(), false, callbackTypes);
    this.nativeIns?.Release();
  }
}
