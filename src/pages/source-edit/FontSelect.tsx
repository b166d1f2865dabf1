import { Select, type SelectProps } from "@mantine/core";
import { useEffect, useState } from "react";

import { WindowType } from "#common/windows/windowType.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";

interface Font {
  name: string;
  /** The system does not have it. */
  need_install: boolean;
}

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
    windowMessenger(WindowType.SOURCE_EDIT)
      .invokeTo("GET_FONT_LIST", { data: [], windowParams: [WindowType.STREAMING] })
      .then((list) => {
        if (isShown && Array.isArray(list)) setFonts(list as Font[]);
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
