import { mount } from "#renderer/ui/openPage.tsx";
import { StreamingApp } from "#streaming/app/StreamingApp.tsx";
import { StoreProvider } from "#streaming/state/rootStore.tsx";

mount(
  <StoreProvider>
    <StreamingApp />
  </StoreProvider>,
);
