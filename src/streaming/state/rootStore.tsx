import { configure } from "mobx";
import { createContext, type ReactNode, useContext, useState } from "react";

import { ExceptionDetectStore } from "#renderer/diagnosis/exceptionDetectStore.ts";
import { AudioPlayoutStore } from "#streaming/state/audioPlayoutStore.ts";
import { AudioSourceStore } from "#streaming/state/audioSourceStore.ts";
import { ConfigHandleStore } from "#streaming/state/configHandleStore.ts";
import { WorkbenchDialogStore } from "#streaming/state/dialogStore.ts";
import { GiftStore } from "#streaming/state/giftStore.ts";
import { LinkmicStore } from "#streaming/state/linkmicStore.ts";
import { MaterialStore } from "#streaming/state/materialStore.ts";
import { OssStore } from "#streaming/state/ossStore.ts";
import { SchemaStore } from "#streaming/state/schemaStore.ts";
import { StreamingStore } from "#streaming/state/streamingStore.ts";
import { TimepointStore } from "#streaming/state/timepointStore.ts";
import { UserStore } from "#streaming/state/userStore.ts";

/**
 * What the workbench's components share. A component that reads a store is an `observer`; a field is
 * replaced as a whole, never changed inside.
 */
export interface RootStore {
  readonly user: UserStore;
  readonly streaming: StreamingStore;
  readonly oss: OssStore;
  readonly material: MaterialStore;
  readonly dialog: WorkbenchDialogStore;
  readonly linkmic: LinkmicStore;
  readonly audioPlayout: AudioPlayoutStore;
  readonly configHandleStore: ConfigHandleStore;
  readonly schemaStore: SchemaStore;
  readonly exceptionDetect: ExceptionDetectStore;
  readonly timepointStore: TimepointStore;
  readonly giftStore: GiftStore;
  readonly audioSourceStore: AudioSourceStore;
}

declare global {
  interface Window {
    store?: RootStore;
  }
}

// answers of the service and callbacks of the engine write fields wherever they arrive
configure({ enforceActions: "never" });

/** Also makes it the page's own, for code outside the components. */
export function createRootStore(): RootStore {
  const streaming = new StreamingStore();
  const store: RootStore = {
    user: new UserStore(),
    streaming,
    oss: new OssStore(),
    material: new MaterialStore(() => streaming.cdnTimeGap),
    dialog: new WorkbenchDialogStore(),
    linkmic: new LinkmicStore(),
    audioPlayout: new AudioPlayoutStore((text) =>
      rootStore().streaming.streamSdk?.SetAudioPlayoutText(text),
    ),
    configHandleStore: new ConfigHandleStore(),
    schemaStore: new SchemaStore(),
    exceptionDetect: new ExceptionDetectStore(),
    timepointStore: new TimepointStore(),
    giftStore: new GiftStore(),
    audioSourceStore: new AudioSourceStore(() => streaming.streamSdk),
  };
  window.store = store;
  return store;
}

const RootStoreContext = createContext<RootStore | undefined>(undefined);

export function StoreProvider({ children }: { children: ReactNode }) {
  const [store] = useState(() => window.store ?? createRootStore());
  return <RootStoreContext value={store}>{children}</RootStoreContext>;
}

/** For components. */
export function useStore(): RootStore {
  const store = useContext(RootStoreContext);
  if (!store) throw new Error("useStore must be used within a StoreProvider.");
  return store;
}

/** For code outside the components: callbacks, timers, messages. */
export function rootStore(): RootStore {
  if (!window.store) throw new Error("The workbench has not begun yet.");
  return window.store;
}
