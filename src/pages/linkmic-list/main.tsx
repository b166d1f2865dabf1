import { LinkmicListPage } from "#pages/linkmic-list/LinkmicListPage.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<LinkmicListPage />);
