import { PlugsIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import type { MicroModuleName } from "#common/microModuleName.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { type PageModules, queryModuleConfigs } from "#renderer/remote/queryModuleConfigs.ts";
import { Empty, NoLive } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostPage } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { MicroModule } from "#renderer/ui/MicroModule.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/livePanels/PanelWindow.module.css";

/** Empty between two lives. A panel stays open for all of an evening's. */
export function useCurrentLive(): string {
  const [id] = useStoreValue(localStore, StoreKey.CURRENT_LIVE_ID);
  return textOf(id);
}

/**
 * A panel of the live room in a window of its own: the first of the named page modules of the service,
 * which gets the properties. The others are there for it to use.
 */
export function PanelWindow(props: {
  title: string;
  modules: readonly MicroModuleName[];
  /** Who looks; the host unless another is named. */
  userId?: string | undefined;
  properties: (modules: PageModules) => Readonly<Record<string, unknown>>;
  /** How the host has set the panel. */
  look: { opacity?: number; fontScale?: number };
  /** Per cent, where he has not. */
  opacity?: number;
}) {
  const { title, modules: names, userId = "", properties, look } = props;
  const user = appInfo.loginId || userId;
  const liveId = useCurrentLive();
  const found = useFetching("[PanelWindow]no modules", () => queryModuleConfigs(names, user));

  const opacity = look.opacity || props.opacity || 100;
  const zoom = look.fontScale ? 1 + (look.fontScale - 25) / 100 : 1;
  return (
    <WindowFrame title={title} rootClassName={css.panel!}>
      <style>{`:root { --panel-opacity: ${opacity}%; --panel-zoom: ${zoom}; }`}</style>
      <main className={css.module}>
        {liveId ? (
          <Fetched from={found} ghosts={<GhostPage />}>
            {content}
          </Fetched>
        ) : (
          <NoLive />
        )}
      </main>
    </WindowFrame>
  );

  function content(shown: PageModules): ReactNode {
    const module = names[0] && shown[names[0]];
    if (!module) return <Empty sign={PlugsIcon}>暂不可用</Empty>;
    return (
      <MicroModule
        key={liveId}
        name={module.name}
        url={module.url}
        properties={{ ...properties(shown), liveId }}
      />
    );
  }
}
