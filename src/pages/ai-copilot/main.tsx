import { Assistant } from "#pages/ai-copilot/Assistant.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<Assistant />);
