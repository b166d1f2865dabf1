import { AudiencePanel } from "#pages/active-user-page/AudiencePanel.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<AudiencePanel />);
