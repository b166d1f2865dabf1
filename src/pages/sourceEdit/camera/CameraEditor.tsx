/*
 * Puts the editor of a camera source together: a vertical list of tabs and, beside it, one panel
 * for each tab. On mount it gives a camera without a device its first enabled one, clears the
 * makeup material if makeup is off, and starts loading the templates. The source's store comes
 * from context, while one template store is made here and shared with the panels and the dialogs.
 * Leaving the beauty tab or closing the editor runs through the template store's leave step first.
 */
import { Tabs } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { type ComponentType, useEffect, useState } from "react";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { SourceType } from "#common/sources.ts";
import { isSameString } from "#common/text.ts";
import { CameraConfig } from "#pages/sourceEdit/camera/CameraConfig.tsx";
import { CAMERA_TABS, type CameraTab, cameraTabs } from "#pages/sourceEdit/camera/cameraTabs.ts";
import { PhonePanel } from "#pages/sourceEdit/camera/PhonePanel.tsx";
import { BeautyTab } from "#pages/sourceEdit/camera/tabs/BeautyTab.tsx";
import { BodyTab } from "#pages/sourceEdit/camera/tabs/BodyTab.tsx";
import { GreenTab } from "#pages/sourceEdit/camera/tabs/GreenTab.tsx";
import { LookTab } from "#pages/sourceEdit/camera/tabs/LookTab.tsx";
import { MakeupTab } from "#pages/sourceEdit/camera/tabs/MakeupTab.tsx";
import { TemplateDialogs } from "#pages/sourceEdit/camera/templates/TemplateDialogs.tsx";
import { TemplatesContext } from "#pages/sourceEdit/camera/templates/templatesContext.ts";
import { TemplateStore } from "#pages/sourceEdit/camera/templates/templateStore.ts";
import { type SourceEditStore, useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { choicesOf } from "#platform/media/client/propertyChoices.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";

import css from "#pages/sourceEdit/camera/camera.module.css";

/** A camera's picture, a tab for each thing that happens to it. */
export const CameraEditor = observer(function CameraEditor() {
  const store = useSourceEdit();
  const { filters, sortCameraTabs } = store.page;
  // Read once at mount and then kept, so the makeup tab neither comes nor goes while the editor
  // stays open. A missing beauty filter goes through the same comparison, with undefined as its
  // value.
  const [isMakeupEnabled] = useState(() => {
    const enabled = isSameString(store.filterOf(BEAUTY_FILTER)?.setting["isEnableMakeUp"], true);
    rendererLogger.info("[CameraFilter]meizhuangEnabled", enabled);
    return enabled;
  });
  // Both steps write to the store and therefore wait for an effect instead of running during
  // render.
  useEffect(() => {
    pickDefaultCameraDevice(store);
    const beauty = store.filterOf(BEAUTY_FILTER);
    // no look stays on that nobody can take off
    if (beauty && !isMakeupEnabled)
      store.onSettingChange(beauty, { MakeUpMaterialID: "", MakeUpMaterialPath: "" });
  }, [store, isMakeupEnabled]);

  // The lazy initializer keeps one template store across renders; a new one each time would drop
  // what was loaded and run the effect below again.
  const [templates] = useState(() => new TemplateStore(store));
  useEffect(() => {
    if (!templates.enabled) return undefined;
    templates
      .load({ restore: true })
      .catch((error: unknown) => rendererLogger.error("[loadMyTemplates] error ", error));
    // The same function reference is added here and deleted in the cleanup, which is what lets the
    // cleanup find it. A failed load is only logged, and leave is registered all the same.
    store.beforeClose.add(templates.leave);
    return () => void store.beforeClose.delete(templates.leave);
  }, [store, templates]);

  const [tab, setTab] = useState<CameraTab>("basic");
  /** Panels keep what was chosen in them, once they have been opened. */
  const [opened, setOpened] = useState<readonly CameraTab[]>(["basic"]);
  // The tab changes only after leave has settled, so the beauty panel is still the shown one while
  // leave runs. Should leave reject, neither setter is reached and the tab stays. A tab visited
  // twice is listed twice, which changes nothing because the list is only asked with includes.
  const open = async (next: CameraTab) => {
    if (tab === "meiyan") await templates.leave();
    setTab(next);
    setOpened((before) => [...before, next]);
  };

  return (
    <Tabs
      className={css.editor}
      orientation="vertical"
      variant="side"
      value={tab}
      onChange={(next) => void open(next as CameraTab)}
    >
      <Tabs.List id="camera-edit-tabs">
        {cameraTabs(filters, sortCameraTabs, isMakeupEnabled).map((each) => (
          <Tabs.Tab
            key={each}
            value={each}
            data-guide-target={each === "meiti" ? "camera-settings-body-shaping-tab" : undefined}
          >
            {CAMERA_TABS[each]}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      <TemplatesContext value={templates}>
        {Object.entries(panels).map(([name, Panel]) => (
          <Tabs.Panel key={name} value={name} className={css.panel}>
            {opened.includes(name as CameraTab) && <Panel />}
          </Tabs.Panel>
        ))}
      </TemplatesContext>
      <TemplateDialogs templates={templates} />
    </Tabs>
  );
});

/**
 * Only a phone gets its own form; every other source type gets the ordinary camera settings.
 */
const BasicTab = observer(function BasicTab() {
  const isPhone = useSourceEdit().page.sourceType === SourceType.MOBILE_CAMERA;
  return isPhone ? <PhonePanel /> : <CameraConfig />;
});

/**
 * The Record type demands a panel for every tab key, so a new tab without one fails type checking.
 * A panel whose tab is not offered stays empty, since its name never enters the opened list.
 */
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
  // A device that is already set is never replaced, and other source types are left alone.
  if (page.sourceType !== SourceType.CAMERA || settings["video_device_id"]) return;
  const devices = properties.find(({ name }) => name === "video_device_id");
  // The first enabled choice wins: with a disabled A before an enabled B and C, B is taken. If the
  // property is missing or no choice is enabled, the form stays as it was.
  const device = devices && choicesOf(devices, true).find(({ enable }) => enable);
  if (device) updateForm({ ...settings, video_device_id: device.value });
}
