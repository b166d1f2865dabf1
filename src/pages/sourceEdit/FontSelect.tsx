import { Select, type SelectProps } from "@mantine/core";
import { useEffect, useState } from "react";

import { workbench } from "#pages/sourceEdit/workbench.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { Font } from "#windows/sourceEdit.ts";

/** The fonts that the engine knows. */
export function FontSelect({
  value,
  onChange,
  ...others
}: Omit<SelectProps, "value" | "onChange" | "data"> & {
  value: string;
  onChange(name: string): void;
}) {
  const [fonts, setFonts] = useState<readonly Font[]>([]);
  useEffect(() => {
    let isShown = true;
    workbench
      .ask("GET_FONT_LIST")
      .then((list) => {
        if (isShown) setFonts(list);
      })
      .catch((error: unknown) => rendererLogger.error("GET_FONT_LIST", error));
    return () => {
      isShown = false;
    };
  }, []);

  const options = new Map(fonts.map((font) => [font.name, font.need_install]));
  if (value && !options.has(value)) options.set(value, false); // it is still the text's own
  return (
    <Select
      aria-label="字体"
      {...others}
      value={value || null}
      data={[...options].map(([name, disabled]) => ({ value: name, label: name, disabled }))}
      maxDropdownHeight={200}
      comboboxProps={{ width: 240, position: "bottom-start" }}
      onChange={(name) => {
        if (name) onChange(name);
      }}
    />
  );
}
