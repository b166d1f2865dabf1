import { GreenMaterial } from "#pages/greenMaterial/GreenMaterial.tsx";
import { MaterialStore } from "#pages/greenMaterial/materialStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<GreenMaterial store={new MaterialStore()} />);
