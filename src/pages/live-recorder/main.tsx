import { Recorder } from "#pages/live-recorder/Recorder.tsx";
import { RecorderStore, workbench } from "#pages/live-recorder/recorderStore.ts";
import { openPage } from "#renderer/ui/openPage.tsx";

const store = new RecorderStore();
void workbench.opened.then(({ info }) => store.mount(info));
openPage(<Recorder store={store} />);
