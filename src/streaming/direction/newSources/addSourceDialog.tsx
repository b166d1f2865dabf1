import { Checkbox, Radio, Stack, TextInput } from "@mantine/core";
import { useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import type { SourceType } from "#common/sources.ts";
import { LEFT_PANEL_CONTAINER_ID } from "#renderer/base/elementIds.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Source } from "#streaming/sdk/models/source.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

const LONGEST = 10;

/** What the host wants in the scene: a new source of a name, or one more picture of an old one. */
export interface WantedSource {
  name: string;
  existing?: Source | undefined;
  visible: boolean;
}

/** Nothing when the host leaves it, or has chosen nothing that could be added. */
export async function askForSource(
  type: SourceType,
  name: string,
): Promise<WantedSource | undefined> {
  const { scenes } = startedEngine();
  const candidates = scenes.flatMap(({ sources }) => sources.filter((each) => each.type === type));
  let wanted: WantedSource = { name, visible: true };
  const answer = await confirm({
    title: "添加元素",
    height: -1,
    width: 284,
    over: LEFT_PANEL_CONTAINER_ID,
    showCancel: true,
    cancelText: "取消",
    content: (
      <Choice
        first={wanted}
        candidates={candidates}
        onChange={(next) => {
          wanted = next;
        }}
      />
    ),
  });
  if (answer !== DialogResult.confirm) return undefined;
  if (wanted.existing || wanted.name.trim()) return { ...wanted, name: wanted.name.trim() };
  toast.warning("请填写元素名称");
  return undefined;
}

function Choice(props: {
  first: WantedSource;
  candidates: readonly Source[];
  onChange(wanted: WantedSource): void;
}) {
  const { candidates } = props;
  const [wanted, setWanted] = useState(props.first);
  const change = (changed: Partial<WantedSource>) => {
    const next = { ...wanted, ...changed };
    setWanted(next);
    props.onChange(next);
  };
  return (
    <Stack>
      <Radio.Group
        value={wanted.existing ? "existing" : "new"}
        onChange={(kind) => change({ existing: kind === "existing" ? candidates[0] : undefined })}
      >
        <Radio value="new" label="新建" mb="xs" />
        {!wanted.existing && (
          <TextInput
            id="add-source-modal-input"
            aria-label="元素名称"
            data-autofocus
            mb="xs"
            value={wanted.name}
            maxLength={LONGEST}
            onChange={(event) => change({ name: event.currentTarget.value })}
          />
        )}
        {candidates.length > 0 && <Radio value="existing" label="添加现有" />}
      </Radio.Group>
      {wanted.existing && (
        <Radio.Group
          aria-label="现有元素"
          value={wanted.existing.id}
          onChange={(id) => change({ existing: candidates.find((each) => each.id === id) })}
          ml={32}
          mah={160}
          style={{ overflow: "auto" }}
        >
          {candidates.map((source) => (
            <Radio
              key={source.id}
              value={source.id}
              label={source.name}
              mb="xs"
              {...(source === wanted.existing && { styles: { label: { color: "var(--accent)" } } })}
            />
          ))}
        </Radio.Group>
      )}
      <Checkbox
        label="元素默认可见"
        checked={wanted.visible}
        onChange={(event) => change({ visible: event.currentTarget.checked })}
      />
    </Stack>
  );
}
