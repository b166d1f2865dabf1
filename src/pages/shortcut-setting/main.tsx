import { ShortcutSettings } from "#pages/shortcut-setting/ShortcutSettings.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ShortcutSettings />);
