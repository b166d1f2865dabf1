import { ProjectionDisplay } from "#pages/projection-display/ProjectionDisplay.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ProjectionDisplay />);
