import { Mixer } from "#pages/mixer/Mixer.tsx";
import { MixerStore } from "#pages/mixer/mixerStore.ts";
import { workbench } from "#pages/mixer/workbench.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new MixerStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<Mixer store={store} />);
