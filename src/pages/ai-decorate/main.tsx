import { Decoration } from "#pages/ai-decorate/Decoration.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<Decoration />);
