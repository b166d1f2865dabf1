import { appInfo } from "#renderer/base/appInfo.ts";
import { mount } from "#renderer/ui/mount.tsx";
import { StreamingApp } from "#streaming/app/StreamingApp.tsx";
import { StoreProvider } from "#streaming/state/rootStore.tsx";
import { sendPageView } from "#telemetry/pageAnalytics.ts";

sendPageView(appInfo.loginId);
// toasts come down over the picture, below the on-air mark
document.documentElement.style.setProperty("--toasts-top", "117px");

mount(
  <StoreProvider>
    <StreamingApp />
  </StoreProvider>,
);
