import { GreenMaterial } from "#pages/green-material/GreenMaterial.tsx";
import { MaterialStore } from "#pages/green-material/materialStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<GreenMaterial store={new MaterialStore()} />);
