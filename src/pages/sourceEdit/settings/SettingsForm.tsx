/*
 * Lists the engine's properties as setting rows and, for a source that can be heard, adds a toggle
 * for advanced audio. The rows read and write through the store, while the audio panel goes
 * through the store's sound editor. The window follows the height of the rows, so whatever is
 * added or opened here also resizes it.
 */
import { observer } from "mobx-react-lite";
import { useRef, useState } from "react";

import { isSource } from "#common/sourceKinds.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { SettingRow } from "#pages/sourceEdit/settings/SettingRow.tsx";
import { useFittingHeight } from "#pages/sourceEdit/settings/useFittingHeight.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { AdvancedAudioSettings } from "#renderer/ui/AdvancedAudioSettings.tsx";
import { FormRows } from "#renderer/ui/FormRow.tsx";
import { Icon } from "#renderer/ui/Icon.tsx";
import type { SoundRecord } from "#windows/messages/sounds.ts";

import css from "#pages/sourceEdit/settings/settings.module.css";

/** For the workbench, which finds windows by it. */
const INTERNAL = "wininfo_list";

/** Every setting of a source that has no editor of its own. */
export const SettingsForm = observer(function SettingsForm() {
  const { page, properties, engineSettings } = useSourceEdit();
  const { sourceType, volControl } = page;
  // A source that shows a file counts as heard only once the engine reports an input. A path the
  // host has just entered is not in engineSettings until the answer comes.
  const hasSound =
    isSource(sourceType, "soundInEditor") &&
    (!isSource(sourceType, "file") || Boolean(engineSettings["input"]));
  const rows = useRef<HTMLDivElement>(null);
  // Rows ending at 300 ask for a window of 316; rows ending at 500 are held at 430 and scroll.
  useFittingHeight(rows);
  return (
    <FormRows ref={rows}>
      {properties
        .filter(({ name }) => name !== INTERNAL)
        .map((property) => (
          <SettingRow key={property.name} property={property} />
        ))}
      {hasSound && volControl && <AdvancedAudioToggle sound={volControl} />}
    </FormRows>
  );
});

function AdvancedAudioToggle({ sound }: { sound: SoundRecord }) {
  const store = useSourceEdit();
  // Opening adds nodes to the page, which is what makes useFittingHeight measure again.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        className={`volcontrol-advanced-setting ${css.toggle}`}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        {...logged("volcontrol-advanced__gaoJiYinPinSheZhi", "gaoJiYinPinSheZhi", "高级音频设置")}
      >
        高级音频设置
        <Icon type={isOpen ? "up-arrow" : "down-arrow"} width={16} height={16} />
      </button>
      {isOpen && <AdvancedAudioSettings sound={sound} editor={store.sound} hasVolume />}
    </>
  );
}
