/*
 * Opens the page at once on default settings; the workbench's values reach the same store later
 * through mount.
 */
import { LiveSettings } from "#pages/liveSettings/LiveSettings.tsx";
import { SettingsStore, workbench } from "#pages/liveSettings/settingsStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new SettingsStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<LiveSettings store={store} />);
