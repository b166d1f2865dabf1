/*
 * Turns an engine property with choices into a list field or radio buttons, depending on its combo
 * type. The caller owns the value: a pick goes out through onChange and shows once the new value
 * comes back in. Opening one of the growing lists also sends the button name "refresh" through the
 * store, so that newly attached devices can turn up.
 */
import { Radio } from "@mantine/core";

import { ComboType, MOBILE_CAMERA_DEVICE_ID } from "#common/sources.ts";
import { textOf } from "#common/text.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import type { Property, PropertyChoice } from "#platform/media/client/property.ts";
import { chosenOf } from "#platform/media/client/propertyChoices.ts";
import { ChoiceField } from "#renderer/ui/ChoiceField.tsx";
import { Hint } from "#renderer/ui/Hint.tsx";

/** Lists that grow while the editor is open: a camera is plugged in, the program to be shown is started. */
const GROWING = ["video_device_id", "window", "monitor_id"];

interface ListSettingProps {
  property: Property;
  choices: readonly PropertyChoice[];
  value: unknown;
  onChange(value: unknown): void;
}

/** One of several values: as radio buttons when there are few, else as a list that may take a value of the host's own. */
export function ListSetting({ property, choices, value, onChange }: ListSettingProps) {
  const { onPropertyButtonClick } = useSourceEdit();
  const { name, desc, combo_type } = property;
  const takesOwn = combo_type === ComboType.OBS_COMBO_TYPE_EDITABLE;
  const canChoose = choices.some(({ enable }) => enable);
  // The match may be a choice that is not in the list; the list field then gets it appended, so
  // the current value can still be shown.
  const found = canChoose && !takesOwn ? chosenOf(choices, value) : undefined;
  // An editable list keeps the raw value even if no choice has it. With no enabled choice, or none
  // at all, this is undefined and nothing appears chosen.
  const chosen = takesOwn && canChoose ? value : found?.value;
  if (combo_type !== ComboType.OBS_COMBO_TYPE_RADIO)
    return (
      <ChoiceField
        label={desc}
        choices={found && !choices.includes(found) ? [...choices, found] : choices}
        value={chosen}
        onChange={onChange}
        takesOwn={takesOwn}
        onOpen={GROWING.includes(name) ? () => onPropertyButtonClick("refresh") : undefined}
        hint={hintOf}
        inputProps={logged("useCommonProps__line_363", "line_363")}
        ownProps={{
          id: `input-list-value-${name}`,
          button: logged("useCommonProps__queDing", "queDing", "确定"),
        }}
      />
    );
  // Compared strictly, against the value of the matched choice rather than the raw setting.
  return choices.map((choice) => (
    <Radio
      key={textOf(choice.value)}
      name={name}
      label={choice.name}
      disabled={!choice.enable}
      checked={choice.value === chosen}
      onChange={() => onChange(choice.value)}
      {...logged("useCommonProps__line_338", "line_338")}
    />
  ));
}

const hintOf = ({ value, enable }: PropertyChoice) =>
  value === MOBILE_CAMERA_DEVICE_ID && !enable ? onePhone : null;

const onePhone = <Hint>一个场景仅支持添加一个手机摄像头</Hint>;
