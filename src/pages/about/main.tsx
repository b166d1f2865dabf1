import { About } from "#pages/about/About.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<About />);
