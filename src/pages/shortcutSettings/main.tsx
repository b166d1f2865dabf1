import { ShortcutSettings } from "#pages/shortcutSettings/ShortcutSettings.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ShortcutSettings />);
