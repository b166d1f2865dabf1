import { PlugsIcon } from "@phosphor-icons/react";
import { useEffect, useMemo, useState } from "react";

import { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { WindowType } from "#common/windowType.ts";
import {
  assistantModule,
  followWorkbench,
  tellOperation,
  workbench,
} from "#pages/assistant/assistantModule.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { closeThis } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  beforeLiveDetectStore,
  featureSwitchStore,
  liveCopilotStore,
  localStore,
} from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import type { PageModule } from "#renderer/remote/pageModules.ts";
import { queryMicroModule } from "#renderer/remote/queryMicroModule.ts";
import { queryModuleConfigs } from "#renderer/remote/queryModuleConfigs.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostPage } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { MicroModule } from "#renderer/ui/MicroModule.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

import css from "#pages/assistant/Assistant.module.css";

const NAME = MicroModuleName.LIVE_COPILOT;
const PAGE_CODE = "ai-copilot";

/** The service names the assistant's page in one of two documents. */
async function findModule(): Promise<PageModule> {
  const [own, all] = await Promise.allSettled([
    queryMicroModule([NAME]),
    queryModuleConfigs([NAME], appInfo.loginId),
  ]);
  if (own.status === "fulfilled" && own.value[NAME]) return own.value[NAME];
  const found = all.status === "fulfilled" ? all.value[NAME] : undefined;
  if (!found) throw new Error(`The service has no "${NAME}".`);
  return found;
}

/** Whoever has opened the window to tell the assistant something waits for it. */
async function tellReady(): Promise<void> {
  const { ipcRequests = [] } = await workbench.opened;
  for (const { channel, requestId } of ipcRequests)
    windowMessenger(WindowType.AI_COPILOT).manaualHandle(channel, requestId);
}

/** What was said is there again next time, unless somebody else sits here by now. */
async function keepChat(): Promise<boolean> {
  try {
    const chat = (await assistantModule.request("get-copilot-chat-history", {})) as typeof empty;
    if (textOf(localStore.get(StoreKey.LOGIN_ID)) === appInfo.loginId)
      liveCopilotStore.set("chatCache", chat ?? empty);
  } catch (error) {
    rendererLogger.error("[ai-copilot]chat history", error);
  }
  return true;
}
const empty = { messages: [] as unknown[], messageInteractionMap: {} };

/** The service's assistant, which sees and mends with the host what is wrong in his live. */
export function Assistant() {
  const [isAllowed] = useStoreValue(featureSwitchStore, "enableAiCopilot");
  const [isGreenAuto] = useStoreValue(featureSwitchStore, "enableGreenAuto");
  const [beforeLiveDetectConfig] = useStoreValue(beforeLiveDetectStore, "config");
  const [storedLive] = useStoreValue(localStore, StoreKey.CURRENT_LIVE_ID);
  const module = useFetching("[ai-copilot]no module", findModule);
  const [hasGreen, setHasGreen] = useState(false);
  /** The one that the assistant changes. */
  const [camera, setCamera] = useState("");
  const liveId = textOf(storedLive);

  useEffect(() => {
    liveCopilotStore.set("hasOpened", true);
    globalThis.localStorage.setItem("ai-copilot-session-id", textOf(Date.now()));
    monitorHolder.monitor?.sendEvent("zdv_copilot_EXP", { et: TrackEventType.EXP });
    workbench
      .ask("GREEN_EXIST")
      .then(setHasGreen)
      .catch((error: unknown) => rendererLogger.info("[ai-copilot]green screen", error));
    return followWorkbench(setCamera);
  }, []);

  const properties = useMemo(
    () => ({
      propKey: appInfo.loginId,
      theme: "dark",
      onClose: () => void keepChat().then(closeThis),
      onLoaded: () => void tellReady(),
      platformBridges: {
        zdv: {
          ...(liveId && { liveId }),
          pageCode: liveId ? `${PAGE_CODE}-with-live-id` : PAGE_CODE,
          beforeLiveDetectConfig,
          enableFeatures: { enableGreenAuto: isGreenAuto && hasGreen },
          callNapiFunction: tellOperation,
        },
      },
    }),
    [liveId, beforeLiveDetectConfig, isGreenAuto, hasGreen],
  );
  return (
    <WindowFrame subTitle={camera} onClose={keepChat}>
      <main className={css.module}>
        {isAllowed ? (
          <Fetched from={module} ghosts={<GhostPage />}>
            {({ url }) => (
              <MicroModule name={NAME} url={url} client={assistantModule} properties={properties} />
            )}
          </Fetched>
        ) : (
          <Empty sign={PlugsIcon}>暂不可用</Empty>
        )}
      </main>
    </WindowFrame>
  );
}
