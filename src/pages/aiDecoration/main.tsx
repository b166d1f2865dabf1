import { Decoration } from "#pages/aiDecoration/Decoration.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<Decoration />);
