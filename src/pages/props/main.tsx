import { WindowType } from "#common/windowType.ts";
import { EffectMaterial } from "#pages/props/EffectMaterial.tsx";
import { InteractMaterial } from "#pages/props/InteractMaterial.tsx";
import { pageType } from "#renderer/base/pageType.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(pageType === WindowType.EFFECT_MATERIAL ? <EffectMaterial /> : <InteractMaterial />);
