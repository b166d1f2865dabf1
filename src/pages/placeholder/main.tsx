import { Placeholder } from "#pages/placeholder/Placeholder.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<Placeholder />);
