/*
 * Draws a button that shows the current value's name and drops down a list of choices, with an
 * optional row below for typing a value that isn't listed. The value isn't kept here: the parent
 * passes it in and learns of a new one through `onChange`, so the button shows it only once the
 * parent passes it back. A click in the list and the typed row run through the same function,
 * which closes the list first and reports afterwards.
 */
import { Button, Combobox, InputBase, TextInput, useCombobox } from "@mantine/core";
import { type ReactNode, useState } from "react";

import { textOf } from "#common/text.ts";

import css from "#renderer/ui/ChoiceField.module.css";

export interface Choice {
  readonly name: string;
  /**
   * Compared with `===`, so an object has to be the very one that comes in as `value`. Its text is
   * the React key, so no two choices may share it.
   */
  readonly value: unknown;
  readonly enable: boolean;
}

/** One of several values of any kind, from a list that may take a value of the host's own. */
export function ChoiceField(props: {
  label: string;
  choices: readonly Choice[];
  value: unknown;
  width?: number | string;
  takesOwn?: boolean;
  /** Labels for the page's analytics, and the name of the field for a value of one's own. */
  inputProps?: object;
  /**
   * `button` is spread last over the confirm button, so a prop given there replaces the built-in
   * one, `onClick` included.
   */
  ownProps?: { id?: string; button?: object };
  /** The host looks at what there is: it may be more than a moment ago. */
  onOpen?: (() => void) | undefined;
  /** Stands behind a choice's name. */
  hint?(choice: Choice): ReactNode;
  onChange(value: unknown): void;
}) {
  const { label, choices, value, width = "100%", onChange } = props;
  const combobox = useCombobox({
    onDropdownOpen: () => props.onOpen?.(),
    // Drops the keyboard highlight, else the next opening would start from the option last moved
    // to.
    onDropdownClose: () => combobox.resetSelectedOption(),
  });
  // A value that no choice carries, such as a typed one, appears as its own text; if that is
  // empty, the placeholder takes over.
  const shown = choices.find((choice) => choice.value === value)?.name ?? textOf(value);
  const choose = (next: unknown) => {
    combobox.closeDropdown();
    onChange(next);
  };
  const none = label === "设备" ? "未连接设备" : "暂无可选项";
  // Mantine's options carry strings while a choice's value may be of any kind, so they go by
  // index: submitting "2" chooses `choices[2].value`.
  return (
    <Combobox store={combobox} onOptionSubmit={(index) => choose(choices[Number(index)]?.value)}>
      <Combobox.Target>
        <InputBase
          w={width}
          component="button"
          type="button"
          pointer
          aria-label={label}
          rightSection={<Combobox.Chevron />}
          rightSectionPointerEvents="none"
          onClick={() => combobox.toggleDropdown()}
          {...props.inputProps}
        >
          <span className={`cut ${css.shown} ${shown ? "" : "label"}`}>
            {shown || (choices.length === 0 ? none : "请选择")}
          </span>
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
              {props.hint?.(choice)}
            </Combobox.Option>
          ))}
          {choices.length === 0 && <Combobox.Empty>{none}</Combobox.Empty>}
        </Combobox.Options>
        {props.takesOwn && (
          <Combobox.Footer>
            <OwnValue {...props.ownProps} onChoose={choose} />
          </Combobox.Footer>
        )}
      </Combobox.Dropdown>
    </Combobox>
  );
}

function OwnValue(props: { id?: string; button?: object; onChoose(value: string): void }) {
  // Handed over as typed: a string, not trimmed, whatever kind the listed values are.
  const [typed, setTyped] = useState("");
  return (
    <div className={css.own}>
      <TextInput
        id={props.id ?? ""}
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
        onClick={() => props.onChoose(typed)}
        {...props.button}
      >
        确定
      </Button>
    </div>
  );
}
