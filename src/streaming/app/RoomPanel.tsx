import { Tabs } from "@mantine/core";
import { ArrowSquareOutIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import { IconButton } from "#renderer/ui/IconButton.tsx";
import { Section } from "#renderer/ui/Section.tsx";

import css from "#streaming/app/RoomPanel.module.css";

/** A panel of the live's room: its parts as words in the head, at the right what can be done with them. */
export function RoomPanel(props: {
  id?: string;
  parts: readonly { key: string; name: string }[];
  shown: string;
  onShow(key: string | null): void;
  /** Gives the part that is shown a window of its own. */
  onMoveOut(): void;
  actions?: ReactNode;
  /** Without one it takes what the others leave. */
  height?: number | undefined;
  children: ReactNode;
}) {
  const { id, parts, shown, onShow, onMoveOut, actions, height, children } = props;
  return (
    <Tabs
      {...(id && { id })}
      variant="words"
      value={shown}
      onChange={onShow}
      className={css.panel}
      {...(height !== undefined && { flex: `0 1 ${height}px` })}
    >
      <Section
        grow
        title={
          <Tabs.List>
            {parts.map(({ key, name }) => (
              <Tabs.Tab key={key} value={key}>
                {name}
              </Tabs.Tab>
            ))}
          </Tabs.List>
        }
        actions={
          <>
            {actions}
            <IconButton icon={ArrowSquareOutIcon} label="独立窗口" onClick={onMoveOut} />
          </>
        }
      >
        {children}
      </Section>
    </Tabs>
  );
}
