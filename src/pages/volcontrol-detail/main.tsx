import { Mixer } from "#pages/volcontrol-detail/Mixer.tsx";
import { MixerStore } from "#pages/volcontrol-detail/mixerStore.ts";
import { workbench } from "#pages/volcontrol-detail/workbench.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new MixerStore();
void workbench.opened.then((opened) => store.mount(opened));
openPage(<Mixer store={store} />);
