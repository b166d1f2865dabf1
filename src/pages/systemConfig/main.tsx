import { SystemConfig } from "#pages/systemConfig/SystemConfig.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<SystemConfig />);
