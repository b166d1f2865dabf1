import { LinkmicListPage } from "#pages/linkmicList/LinkmicListPage.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<LinkmicListPage />);
