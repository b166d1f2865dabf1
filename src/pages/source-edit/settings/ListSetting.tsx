import { Button, Combobox, InputBase, Radio, TextInput, Tooltip, useCombobox } from "@mantine/core";
import { QuestionIcon } from "@phosphor-icons/react";
import { useState } from "react";

import { ComboType } from "#common/sources/comboType.ts";
import { textOf } from "#common/text/textForm.ts";
import { logged } from "#pages/source-edit/logged.ts";
import type { Property, PropertyChoice } from "#platform/media/client/property.ts";

import css from "#pages/source-edit/settings/settings.module.css";

interface ListSettingProps {
  property: Property;
  choices: readonly PropertyChoice[];
  value: unknown;
  onChange(value: unknown): void;
}

/** One of several values: as radio buttons when there are few, else as a list that may take a value of the host's own. */
export function ListSetting(props: ListSettingProps) {
  const { property, choices, value, onChange } = props;
  const chosen = choices.some(({ enable }) => enable) ? value : undefined;
  if (property.combo_type !== ComboType.OBS_COMBO_TYPE_RADIO)
    return <Dropdown {...props} value={chosen} />;
  return choices.map((choice) => (
    <Radio
      key={textOf(choice.value)}
      name={property.name}
      label={choice.name}
      disabled={!choice.enable}
      checked={choice.value === chosen}
      onChange={() => onChange(choice.value)}
      {...logged("useCommonProps__line_338", "line_338")}
    />
  ));
}

function Dropdown({ property, choices, value, onChange }: ListSettingProps) {
  const combobox = useCombobox({ onDropdownClose: () => combobox.resetSelectedOption() });
  const shown = choices.find((choice) => choice.value === value)?.name ?? textOf(value);
  const choose = (next: unknown) => {
    combobox.closeDropdown();
    onChange(next);
  };
  return (
    <Combobox store={combobox} onOptionSubmit={(index) => choose(choices[Number(index)]?.value)}>
      <Combobox.Target>
        <InputBase
          className={css.wide}
          component="button"
          type="button"
          pointer
          aria-label={property.desc}
          rightSection={<Combobox.Chevron />}
          rightSectionPointerEvents="none"
          onClick={() => combobox.toggleDropdown()}
          {...logged("useCommonProps__line_363", "line_363")}
        >
          <span className="cut">{shown}</span>
        </InputBase>
      </Combobox.Target>
      <Combobox.Dropdown>
        <Combobox.Options mah={200} className={css.options}>
          {choices.map((choice, index) => (
            <Combobox.Option
              key={textOf(choice.value)}
              value={String(index)}
              disabled={!choice.enable}
              active={choice.value === value}
            >
              {choice.name}
              {choice.value === "ovlive_mobile_camera" && !choice.enable && <OnePhone />}
            </Combobox.Option>
          ))}
          {choices.length === 0 && <Combobox.Empty>暂无可选项</Combobox.Empty>}
        </Combobox.Options>
        {property.combo_type === ComboType.OBS_COMBO_TYPE_EDITABLE && (
          <Combobox.Footer>
            <OwnValue name={property.name} onChoose={choose} />
          </Combobox.Footer>
        )}
      </Combobox.Dropdown>
    </Combobox>
  );
}

function OnePhone() {
  return (
    <Tooltip label="一个场景仅支持添加一个手机摄像头" position="top">
      <QuestionIcon size={16} className={css.hint} />
    </Tooltip>
  );
}

function OwnValue({ name, onChoose }: { name: string; onChoose(value: string): void }) {
  const [typed, setTyped] = useState("");
  return (
    <div className={css.own}>
      <TextInput
        id={`input-list-value-${name}`}
        size="xs"
        className="grow"
        placeholder="自定义"
        value={typed}
        onChange={(event) => setTyped(event.currentTarget.value)}
      />
      <Button
        size="xs"
        variant="subtle"
        disabled={typed === ""}
        onClick={() => onChoose(typed)}
        {...logged("useCommonProps__queDing", "queDing", "确定")}
      >
        确定
      </Button>
    </div>
  );
}
