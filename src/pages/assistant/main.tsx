import { Assistant } from "#pages/assistant/Assistant.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<Assistant />);
