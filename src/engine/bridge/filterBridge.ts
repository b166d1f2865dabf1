import { FilterCallbackType } from "#common/filters/filterCallbackType.ts";
import { NativeCallbackType } from "#common/stream/nativeCallbackType.ts";
import {
  type Callback,
  callbackRegistry,
  type CallbackOptions,
} from "#engine/bridge/callbackRegistry.ts";
import { bridgeOver } from "#engine/bridge/nativeBridge.ts";
import type { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import { client } from "#platform/media/client/pageClient.ts";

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
    const key = callbackRegistry.generateKey(options.key, options.callbackType, this.GetUUID());
    callbackRegistry.registerCallback(callback, { ...options, key });
    this.nativeIns?.RegisterFilterCallback(code, callback, key);
  }

  Release(): void {
    callbackRegistry.removeCallbacksByUuid(this.GetUUID(), false, callbackTypes);
    this.nativeIns?.Release();
  }
}
