import { Workbench } from "#pages/streaming/Workbench.tsx";
import { mount } from "#renderer/ui/mount.tsx";
import { StoreProvider } from "#streaming/app/rootStore.tsx";

mount(
  <StoreProvider>
    <Workbench />
  </StoreProvider>,
);
