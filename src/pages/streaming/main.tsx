import { mount } from "#renderer/ui/openPage.tsx";
import { StreamingApp } from "#streaming/app/StreamingApp.tsx";
import { runStartup } from "#streaming/start/startWorkbench.ts";
import { createRootStore, StoreProvider } from "#streaming/state/rootStore.tsx";

mount(
  <StoreProvider>
    <StreamingApp />
  </StoreProvider>,
);
// before the page is drawn: windows that are still open speak at once to one that comes back
runStartup(createRootStore());
