import { SystemConfig } from "#pages/system-config/SystemConfig.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<SystemConfig />);
