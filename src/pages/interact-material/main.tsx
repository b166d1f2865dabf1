import { InteractMaterial } from "#pages/interact-material/InteractMaterial.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<InteractMaterial />);
