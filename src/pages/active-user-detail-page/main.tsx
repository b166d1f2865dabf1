import { ViewerPanel } from "#pages/active-user-detail-page/ViewerPanel.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ViewerPanel />);
