import { Button, FileButton, Input } from "@mantine/core";

import { pathOf } from "#platform/desktop/page/files.ts";

import css from "#renderer/ui/FileField.module.css";

/** Chooses a local file and shows its path. */
export function FileField(props: {
  label?: string;
  /** Path of the chosen file. */
  value: string;
  accept?: string;
  placeholder?: string;
  buttonText?: string;
  disabled?: boolean;
  onChange(path: string, file: File): void;
}) {
  const { label, value, accept = "*", placeholder, buttonText = "浏览", disabled = false } = props;
  const choose = async (file: File | null) => {
    if (file) props.onChange(await pathOf(file), file);
  };
  return (
    <Input.Wrapper label={label}>
      <div className={css.field}>
        <Input
          className="grow"
          readOnly
          value={value}
          title={value}
          placeholder={placeholder}
          disabled={disabled}
        />
        <FileButton accept={accept} onChange={choose} disabled={disabled}>
          {(button) => (
            <Button {...button} disabled={disabled}>
              {buttonText}
            </Button>
          )}
        </FileButton>
      </div>
    </Input.Wrapper>
  );
}
