import { reaction } from "mobx";

import { DeviceKind } from "#common/sources.ts";
import { textOf } from "#common/text.ts";
import { MediaEventBus, StreamingEventBus } from "#renderer/base/buses.ts";
import { volumeControls } from "#streaming/audio/volumeControls.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import type { RootStore } from "#streaming/state/rootStore.tsx";

/**
 * Each sound gets its control as soon as an engine names it: a page that comes back has them before it is
 * drawn. Returns what ends it.
 */
export function followSounds({ streaming }: RootStore): () => void {
  const { createVolControlByUuid, applyRemote } = volumeControls;
  const ends = [
    reaction(
      () => streaming.streamSdk,
      (streamSdk) => streamSdk?.onVolumeControlActive((text) => createVolControlByUuid(text)),
      { fireImmediately: true },
    ),
    StreamingEventBus.on("EVENT_STREAMING_VOLCONTROL_CREATE", (text, source) =>
      createVolControlByUuid(text, source as Source),
    ),
    StreamingEventBus.on("EVENT_RESTORE_VOLCONTROL", (list) => {
      for (const record of JSON.parse(textOf(list)) as object[])
        createVolControlByUuid(JSON.stringify(record));
    }),
    MediaEventBus.on("SYNC_VOLUME_CONTROL", ({ subType, data }) =>
      applyRemote(subType === "AUDIO_INPUT" ? DeviceKind.INPUT : DeviceKind.OUTPUT, data),
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}
