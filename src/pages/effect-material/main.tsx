import { EffectMaterial } from "#pages/effect-material/EffectMaterial.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<EffectMaterial />);
