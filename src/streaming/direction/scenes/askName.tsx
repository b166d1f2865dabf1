import { TextInput } from "@mantine/core";

import { DialogResult } from "#common/dialogResult.ts";
import { LEFT_PANEL_CONTAINER_ID } from "#renderer/base/elementIds.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";

const LONGEST = 10;

/** Asks for a new name; nothing when the host leaves it or gives one that cannot be had. */
export async function askName(options: {
  title: string;
  placeholder: string;
  id: string;
  name: string;
  emptyText: string;
  isTaken(name: string): boolean;
}): Promise<string | undefined> {
  const { title, placeholder, id, emptyText, isTaken } = options;
  let name = options.name;
  const answer = await confirm({
    title,
    height: -1,
    width: 240,
    over: LEFT_PANEL_CONTAINER_ID,
    showCancel: true,
    cancelText: "取消",
    content: (
      <TextInput
        id={id}
        aria-label={title}
        data-autofocus
        placeholder={placeholder}
        defaultValue={name}
        maxLength={LONGEST}
        onChange={(event) => {
          name = event.currentTarget.value;
        }}
      />
    ),
  });
  if (answer !== DialogResult.confirm) return undefined;
  name = name.trim();
  if (!name) toast.warning(emptyText);
  else if (isTaken(name)) toast.warning("该名称已被使用");
  else return name;
  return undefined;
}
