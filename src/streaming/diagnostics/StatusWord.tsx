import { Tooltip, UnstyledButton, type UnstyledButtonProps } from "@mantine/core";
import { type ComponentProps, type ReactNode, useState } from "react";

import css from "#streaming/diagnostics/StatusWord.module.css";

/** A sign and its words in the status row. In a small window the words give way, and the pointer is told them. */
export function StatusWord({
  sign,
  text,
  ...button
}: { sign: ReactNode; text: string } & UnstyledButtonProps & ComponentProps<"button">) {
  const [isCut, setCut] = useState(false);
  return (
    <Tooltip label={text} disabled={!isCut}>
      <UnstyledButton
        {...button}
        className={css.word}
        onPointerEnter={({ currentTarget: { lastElementChild: words } }) =>
          setCut(!!words && words.scrollWidth > words.clientWidth)
        }
      >
        {sign}
        <span className="cut">{text}</span>
      </UnstyledButton>
    </Tooltip>
  );
}
