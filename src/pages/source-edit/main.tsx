import "@mantine/dates/styles.layer.css";
import { WindowType } from "#common/windows/windowType.ts";
import { installVgateGlobal } from "#gateway/client/vgateGlobal.ts";
import { SourceEdit } from "#pages/source-edit/SourceEdit.tsx";
import { SourceEditStore } from "#pages/source-edit/sourceEditStore.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { parentWindow } from "#renderer/base/parentWindow.ts";
import { registerRuntimeAssetsPrepared } from "#renderer/base/registerRuntimeAssetsPrepared.ts";
import { UserGuide } from "#renderer/ui/guide/UserGuide.tsx";
import { mount } from "#renderer/ui/mount.tsx";

registerRuntimeAssetsPrepared();
installVgateGlobal();

const store = new SourceEditStore();
void mountArguments.then(({ pageData }) => store.mount(pageData));
mount(
  <>
    <SourceEdit store={store} />
    <UserGuide pageId={WindowType.SOURCE_EDIT} />
  </>,
);
parentWindow.announce();
