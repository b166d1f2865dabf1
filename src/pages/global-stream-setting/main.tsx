import { LiveSettings } from "#pages/global-stream-setting/LiveSettings.tsx";
import { SettingsStore, workbench } from "#pages/global-stream-setting/settingsStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new SettingsStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<LiveSettings store={store} />);
