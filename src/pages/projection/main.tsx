import { ProjectionDisplay } from "#pages/projection/ProjectionDisplay.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ProjectionDisplay />);
