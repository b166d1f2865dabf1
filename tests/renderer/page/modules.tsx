import { createRoot } from "react-dom/client";

import type { MicroModuleName } from "#common/microModuleName.ts";
import { userGuideStore } from "#renderer/base/stores.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { queryModuleConfigs } from "#renderer/remote/queryModuleConfigs.ts";
import { loadQvConfig } from "#renderer/remote/qvConfig.ts";
import { UserGuide } from "#renderer/ui/guide/UserGuide.tsx";
import { Look } from "#renderer/ui/mount.tsx";

/** The shared modules of the pages, for tests in the program's own windows. */
export const shared = {
  messenger: windowMessenger("test"),

  async moduleAddresses(name: MicroModuleName, userId: string) {
    return (await queryModuleConfigs([name], userId))[name]?.url;
  },

  /** Takes the guides that the service publishes, as a window does when its host has signed in. */
  async showGuides(pageId: string) {
    const published = await loadQvConfig("4dc5245e510145c688f4771981e06c04");
    userGuideStore.set("guideConfigs", published?.["data"] as unknown[]);
    createRoot(document.body.appendChild(document.createElement("div"))).render(
      <Look>
        <UserGuide pageId={pageId} showTourGuide />
      </Look>,
    );
  },
};
export type Shared = typeof shared;

Object.assign(globalThis, { shared });
