/*
 * Looks up a service module by name in pageState and mounts it with the properties common to live
 * modules. Until the table of modules is there it shows a placeholder, or a retry if loading
 * failed; a table without the name gives an empty notice.
 */
import { PlugsIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import type { MicroModuleName } from "#common/microModuleName.ts";
import { rapidModeStore } from "#renderer/base/stores.ts";
import type { ModuleClient } from "#renderer/remote/moduleClient.ts";
import { Empty, Failed } from "#renderer/ui/Empty.tsx";
import { GhostPage } from "#renderer/ui/Fetched.tsx";
import { MicroModule } from "#renderer/ui/MicroModule.tsx";
import { loadModules } from "#streaming/start/serviceModules.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

/** One of the service's modules for a live: the current one unless another is named. */
export const ServiceModule = observer(function ServiceModule(props: {
  name: MicroModuleName;
  liveId?: string | undefined;
  properties?: Readonly<Record<string, unknown>>;
  client?: ModuleClient;
}) {
  const { streaming, user } = useStore();
  const modules = pageState.microModules;
  const module = modules?.[props.name];
  // No table and a table without this module are different cases: only the first can be helped by
  // loading again.
  if (!modules)
    return pageState.areModulesMissing ? (
      <Failed onRetry={() => void loadModules(user.userId)}>加载失败，请稍后重试</Failed>
    ) : (
      <GhostPage />
    );
  if (!module) return <Empty sign={PlugsIcon}>暂不可用</Empty>;
  const live = streaming.currentLiveDetail;
  // A named live comes first, then the current one, then an empty id.
  const liveId = props.liveId ?? live?.id ?? "";
  // The key holds name and live, so another live remounts the module instead of updating it. The
  // caller's properties are spread last and override the common ones.
  return (
    <MicroModule
      key={`${props.name} ${liveId}`}
      name={props.name}
      url={[module.url].flat()}
      client={props.client}
      properties={{
        liveId,
        liveMode: rapidModeStore.get("liveMode"),
        versionCode: 18,
        live,
        ...props.properties,
      }}
    />
  );
});
