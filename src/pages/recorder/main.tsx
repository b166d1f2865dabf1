import { Recorder } from "#pages/recorder/Recorder.tsx";
import { RecorderStore, workbench } from "#pages/recorder/recorderStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new RecorderStore();
void workbench.opened.then(({ info }) => store.mount(info));
openPage(<Recorder store={store} />);
