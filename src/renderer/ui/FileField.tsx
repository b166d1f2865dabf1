import { Tooltip } from "@mantine/core";
import { Button, type FileButtonProps, Input } from "@mantine/core";
import { useState } from "react";

import { pathOf } from "#platform/desktop/page/files.ts";
import { FileChooser } from "#renderer/ui/FileChooser.tsx";

import css from "#renderer/ui/FileField.module.css";

/** Chooses a local file and shows its path; where that is allowed, the path can be typed too. */
export function FileField(props: {
  label?: string;
  /** Path of the chosen file. */
  value: string;
  accept?: string;
  placeholder?: string;
  /** A typed path counts when the host leaves the field or presses Enter. */
  editable?: boolean;
  /** Labels of the three controls for the page's analytics. */
  inputProps?: { readonly id?: string };
  chooserProps?: FileButtonProps["inputProps"];
  buttonProps?: object;
  /** Without a file the path was typed. */
  onChange(path: string, file?: File): void;
}) {
  const { label, value, accept = "*", placeholder } = props;
  const { id } = props.inputProps ?? {}; // the field takes its wrapper's
  const [typed, setTyped] = useState<string>();
  const commit = () => {
    if (typed !== undefined && typed !== value) props.onChange(typed);
    setTyped(undefined);
  };
  const choose = async (file: File | null) => {
    if (file) props.onChange(await pathOf(file), file);
  };
  return (
    <Input.Wrapper {...(id && { id })} label={label}>
      <div className={css.field}>
        <Tooltip label={value} disabled={!value}>
          <Input
            className="grow"
            readOnly={!props.editable}
            value={typed ?? value}
            placeholder={placeholder}
            aria-label={label ?? placeholder}
            onChange={(event) => setTyped(event.currentTarget.value)}
            onBlur={commit}
            onKeyDown={(event) => {
              if (event.key === "Enter") commit();
            }}
            {...props.inputProps}
          />
        </Tooltip>
        <FileChooser accept={accept} onChange={choose} inputProps={props.chooserProps ?? {}}>
          {(button) => (
            <Button {...button} {...props.buttonProps}>
              浏览
            </Button>
          )}
        </FileChooser>
      </div>
    </Input.Wrapper>
  );
}
