import { Menu } from "@mantine/core";
import { CheckIcon } from "@phosphor-icons/react";
import { Fragment } from "react";

import { isSameString } from "#common/text.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";

export interface OpenMenu {
  x: number;
  y: number;
  entries: readonly MenuEntry[];
}

/** What the engine offers for a source or a scene, at the pointer. */
export function ContextMenu(props: {
  menu: OpenMenu | undefined;
  /** With the entry above it, for one out of a sub-menu. */
  onChoose(main: MenuEntry, sub: MenuEntry | undefined): void;
  onClose(): void;
  /** Entries with a line above them, and those that end something. */
  parted?: readonly number[];
  dangerous?: readonly number[];
  /** The labels of `clickLog` for an entry. */
  log?(text: string): object;
}) {
  const { menu, onChoose, onClose, parted = [], dangerous = [], log } = props;
  if (!menu) return null;
  const { x, y, entries } = menu;
  return (
    <Menu opened onClose={onClose} position="right-start" offset={0}>
      <Menu.Target>
        <div style={{ position: "fixed", left: x, top: y }} />
      </Menu.Target>
      <Menu.Dropdown data-over-preview onContextMenu={(event) => event.preventDefault()}>
        {entries.map((entry, index) => (
          <div key={`${entry.type} ${entry.button_text}`}>
            {index > 0 && parted.includes(entry.type) && <Menu.Divider />}
            {entry.child_menu ? (
              <Menu.Sub>
                <Menu.Sub.Target>
                  <Menu.Sub.Item>{labelOf(entry)}</Menu.Sub.Item>
                </Menu.Sub.Target>
                <Menu.Sub.Dropdown data-over-preview mah="60vh" style={{ overflow: "auto" }}>
                  {entry.child_menu.map((sub, place, subs) => (
                    <Fragment key={sub.source_uuid ?? `${sub.type} ${sub.button_text}`}>
                      {subs[place - 1]?.source_uuid && !sub.source_uuid && <Menu.Divider />}
                      <Entry entry={sub} log={log} onClick={() => onChoose(entry, sub)} />
                    </Fragment>
                  ))}
                </Menu.Sub.Dropdown>
              </Menu.Sub>
            ) : (
              <Entry
                entry={entry}
                log={log}
                danger={dangerous.includes(entry.type)}
                onClick={() => onChoose(entry, undefined)}
              />
            )}
          </div>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

function Entry(props: {
  entry: MenuEntry;
  danger?: boolean;
  log: ((text: string) => object) | undefined;
  onClick(): void;
}) {
  const { entry, danger, log, onClick } = props;
  return (
    <Menu.Item
      {...(danger && { color: "red" })}
      rightSection={isSameString(entry.checked, true) && <CheckIcon size={14} weight="bold" />}
      onClick={onClick}
      {...log?.(labelOf(entry))}
    >
      {labelOf(entry)}
    </Menu.Item>
  );
}

/** Without the key that other systems would underline. */
const labelOf = ({ button_text: text }: MenuEntry) => text.replace(/\(&.*\)/, "");
