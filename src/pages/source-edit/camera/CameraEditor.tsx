import { Tabs } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { type ComponentType, useEffect, useState } from "react";

import { BEAUTY_FILTER } from "#common/filters/filterTypes.ts";
import { SourceType } from "#common/sources/sourceType.ts";
import { isSameString } from "#common/text/textForm.ts";
import { CameraConfig } from "#pages/source-edit/camera/CameraConfig.tsx";
import { CAMERA_TABS, type CameraTab, cameraTabs } from "#pages/source-edit/camera/cameraTabs.ts";
import { PhonePanel } from "#pages/source-edit/camera/PhonePanel.tsx";
import { BeautyTab } from "#pages/source-edit/camera/tabs/BeautyTab.tsx";
import { BodyTab } from "#pages/source-edit/camera/tabs/BodyTab.tsx";
import { GreenTab } from "#pages/source-edit/camera/tabs/GreenTab.tsx";
import { LookTab } from "#pages/source-edit/camera/tabs/LookTab.tsx";
import { MakeupTab } from "#pages/source-edit/camera/tabs/MakeupTab.tsx";
import { choicesOf } from "#pages/source-edit/settings/choices.ts";
import { type SourceEditStore, useSourceEdit } from "#pages/source-edit/sourceEditStore.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

import css from "#pages/source-edit/camera/camera.module.css";

/** A camera's picture, a tab for each thing that happens to it. */
export const CameraEditor = observer(function CameraEditor() {
  const store = useSourceEdit();
  const { filters, sortCameraTabs } = store.page;
  const [isMakeupEnabled] = useState(() => {
    const enabled = isSameString(store.filterOf(BEAUTY_FILTER)?.setting["isEnableMakeUp"], true);
    rendererLogger.info("[CameraFilter]meizhuangEnabled", enabled);
    return enabled;
  });
  useEffect(() => {
    pickDefaultCameraDevice(store);
    const beauty = store.filterOf(BEAUTY_FILTER);
    // no look stays on that nobody can take off
    if (beauty && !isMakeupEnabled)
      store.onSettingChange(beauty, { MakeUpMaterialID: "", MakeUpMaterialPath: "" });
  }, [store, isMakeupEnabled]);

  return (
    <Tabs
      className={css.editor}
      orientation="vertical"
      variant="side"
      defaultValue="basic"
      keepMounted={false}
    >
      <Tabs.List id="camera-edit-tabs">
        {cameraTabs(filters, sortCameraTabs, isMakeupEnabled).map((tab) => (
          <Tabs.Tab
            key={tab}
            value={tab}
            data-guide-target={tab === "meiti" ? "camera-settings-body-shaping-tab" : undefined}
          >
            {CAMERA_TABS[tab]}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      {Object.entries(panels).map(([tab, Panel]) => (
        <Tabs.Panel key={tab} value={tab} className={css.panel}>
          <Panel />
        </Tabs.Panel>
      ))}
    </Tabs>
  );
});

const BasicTab = observer(function BasicTab() {
  const isPhone = useSourceEdit().page.sourceType === SourceType.MOBILE_CAMERA;
  return isPhone ? <PhonePanel /> : <CameraConfig />;
});

const panels: Readonly<Record<CameraTab, ComponentType>> = {
  basic: BasicTab,
  meiyan: BeautyTab,
  meizhuang: MakeupTab,
  meiti: BodyTab,
  lvjing: LookTab,
  green: GreenTab,
};

/** A new camera shows a picture without the host's choosing. */
function pickDefaultCameraDevice({ page, properties, settings, updateForm }: SourceEditStore) {
  if (page.sourceType !== SourceType.CAMERA || settings["video_device_id"]) return;
  const devices = properties.find(({ name }) => name === "video_device_id");
  const device = devices && choicesOf(devices, page.sourceType).find(({ enable }) => enable);
  if (device) updateForm({ ...settings, video_device_id: device.value });
}
