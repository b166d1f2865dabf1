import { SourceType } from "#common/sourceType.ts";
import { StoreKey } from "#common/storeKey.ts";
import { TransformAction } from "#common/transformAction.ts";
import { Source } from "#engine/models/source.ts";
import { quietServices } from "#engine/quietServices.ts";
import type { SceneStore } from "#engine/services.ts";
import { StreamSdk } from "#engine/streamSdk.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** Starts the engine, or finds the one that runs, with the host's scenes. */
export async function startEngine(onSelection: (source: Source) => void): Promise<StreamSdk> {
  const { loginId: userId, mainUserId } = appInfo;
  const engine = new StreamSdk(
    {
      isProd: false,
      userId,
      mainUserId,
      nodeSdkConfig: {},
      isMainReconnect: localStore.get(StoreKey.MAIN_CRASH_RELOAD_START_TIME) !== undefined,
    },
    {},
    {
      ...quietServices,
      toast: {
        info: (text, seconds) => toast.info(text, seconds === undefined ? {} : { seconds }),
        error: (text, seconds) => toast.error(text, seconds === undefined ? {} : { seconds }),
      },
      checkSourceAdaptSize: (source) => fitToScreen(engine, source),
    },
  );
  const store: SceneStore = {
    updateSelectedSource: onSelection,
    setAudioPlayerSourceId() {},
    addAudioSourceCallback() {},
    setAudioMaterialPlayerSourceId() {},
  };
  await engine.restoreSceneCacheOrAutoSource(store);
  return engine;
}

function fitToScreen(engine: StreamSdk, source: Source): void {
  if (!source.shouldCheckAdaptSize) return;
  source.shouldCheckAdaptSize = false;
  engine.displayPreview?.setSourceTransformType(source, TransformAction.FIT_SCREEN);
}

/** On top of the current scene. */
export function addSource(
  engine: StreamSdk,
  type: SourceType,
  name: string,
  settings: object,
): Source {
  const none = undefined;
  const text = JSON.stringify(settings);
  const source = new Source(engine, type, name, none, none, none, none, text);
  source.shouldCheckAdaptSize = type !== SourceType.TEXT;
  engine.getCurrentScene()?.addSource(source);
  return source;
}
