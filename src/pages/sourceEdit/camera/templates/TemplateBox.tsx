/*
 * Draws the template picker, with rename and delete buttons inside each entry. List and choice are
 * read from the TemplateStore, and every action goes back to it, so the box keeps no state and
 * redraws as an observer.
 */
import { Select } from "@mantine/core";
import { PencilSimpleIcon, TrashIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";

import { textOf } from "#common/text.ts";
import type { TemplateStore } from "#pages/sourceEdit/camera/templates/templateStore.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#pages/sourceEdit/camera/templates/templates.module.css";

/**
 * Stands for using no template; renderOption finds no template for it and draws the bare label
 * without buttons.
 */
const NONE = "";

/** The chosen template, and the list of all of them. */
export const TemplateBox = observer(function TemplateBox(props: { templates: TemplateStore }) {
  const { templates } = props;
  const { list, chosen } = templates;
  const choose = async (id: string | null) => {
    if (id === null) return;
    // Dropping asks nothing. Another template is chosen only after leave has dealt with unsaved
    // changes; when it gives false, the present one stays.
    if (id === NONE) templates.drop();
    else if (await templates.leave()) await templates.choose(id, { apply: true });
  };
  return (
    <Select
      w={190}
      miw={0}
      aria-label="模版"
      placeholder="不使用模版"
      maxDropdownHeight={200}
      allowDeselect={false}
      value={chosen ? textOf(chosen.id) : null}
      data={[
        ...list.map(({ id, name }) => ({ value: textOf(id), label: name })),
        ...(list.length > 0 ? [{ value: NONE, label: "不使用模版" }] : []),
      ]}
      onChange={(id) => void choose(id)}
      renderOption={({ option }) => {
        const template = list.find(({ id }) => textOf(id) === option.value);
        if (!template) return option.label;
        return (
          <span className={css.entry}>
            <span className="grow cut">{option.label}</span>
            <IconButton
              size="sm"
              icon={PencilSimpleIcon}
              label="重命名"
              onClick={(event) => {
                event.stopPropagation(); // the entry is not chosen
                void templates.rename(template);
              }}
            />
            <IconButton
              size="sm"
              icon={TrashIcon}
              label="删除"
              onClick={(event) => {
                // Otherwise the click would also reach the entry and choose the template that is
                // to be deleted.
                event.stopPropagation();
                void templates.remove(template);
              }}
            />
          </span>
        );
      }}
    />
  );
});
