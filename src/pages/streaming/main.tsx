import { mount } from "#renderer/ui/openPage.tsx";
import { StreamingApp } from "#streaming/app/StreamingApp.tsx";
import { StoreProvider } from "#streaming/state/rootStore.tsx";

// toasts come down over the picture, below the on-air mark
document.documentElement.style.setProperty("--toasts-top", "117px");

mount(
  <StoreProvider>
    <StreamingApp />
  </StoreProvider>,
);
