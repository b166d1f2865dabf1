import { Button, Menu, Modal, TextInput } from "@mantine/core";
import {
  ArrowDownIcon,
  ArrowUpIcon,
  CaretDownIcon,
  CircleHalfIcon,
  DropHalfIcon,
  EyedropperIcon,
  EyeIcon,
  EyeSlashIcon,
  type Icon,
  PaletteIcon,
  SlidersHorizontalIcon,
  SmileyIcon,
  SparkleIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useState } from "react";

import {
  BACKGROUND_BLUR_FILTER,
  BEAUTY_FILTER,
  CHROMA_KEY_FILTER,
  CLUT_FILTER,
  COLOR_KEY_FILTER,
  LUT_FILTER,
  PUHUI_FILTER,
} from "#common/filters.ts";
import { isFixed, isListed, shownName } from "#pages/filterEditor/filterRules.ts";
import type { FilterStore } from "#pages/filterEditor/filterStore.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { Section } from "#renderer/ui/Section.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/filterEditor/FilterEditor.module.css";

const logged = clickLog("filter-edit");

const signs: Readonly<Record<string, Icon>> = {
  [CHROMA_KEY_FILTER]: EyedropperIcon,
  [COLOR_KEY_FILTER]: EyedropperIcon,
  [LUT_FILTER]: PaletteIcon,
  [BACKGROUND_BLUR_FILTER]: DropHalfIcon,
  [PUHUI_FILTER]: SparkleIcon,
  [CLUT_FILTER]: CircleHalfIcon,
  [BEAUTY_FILTER]: SmileyIcon,
};

/** Under headings, each with what can be added there. */
export const FilterList = observer(function FilterList({ store }: { store: FilterStore }) {
  const categories = Object.entries(store.offered).filter(([, kinds]) => kinds.length > 0);
  return (
    <nav>
      {categories.map(([category, kinds]) => (
        <Section key={category} title={category} actions={<AddMenu {...{ store, category }} />}>
          <div className={css.list}>
            {store.filters
              .filter(({ type }) => isListed(type) && kinds.some((kind) => kind.type === type))
              .map((filter) => (
                <Row key={filter.id} filter={filter} store={store} />
              ))}
          </div>
        </Section>
      ))}
      {store.creating && <NameDialog key={store.creating.type} store={store} {...store.creating} />}
    </nav>
  );
});

const AddMenu = observer(function AddMenu(props: { store: FilterStore; category: string }) {
  const { store, category } = props;
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <Button
          size="xs"
          variant="subtle"
          color="gray"
          rightSection={<CaretDownIcon size={12} />}
          {...logged("zengJia", "zengJia", "增加")}
        >
          增加
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        {store.kindsOf(category).map(({ type, name }) => (
          <Menu.Item
            key={type}
            onClick={() => store.startCreating(type, name)}
            {...logged("line_762", "line_762")}
          >
            {shownName(name)}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
});

const Row = observer(function Row({ filter, store }: { filter: FilterRecord; store: FilterStore }) {
  const { id, type, name, visible } = filter;
  const isSelected = id === store.selectedId;
  const canChange = !isFixed(type, store.isCamera);
  const Sign = signs[type] ?? SlidersHorizontalIcon;
  return (
    <div
      className={css.row}
      data-selected={isSelected || undefined}
      data-hidden={!visible || undefined}
    >
      <Sign size={18} />
      <button
        type="button"
        className="grow cut"
        onClick={() => store.select(filter)}
        {...logged("category-item-name")}
      >
        {shownName(name)}
      </button>
      {isSelected && canChange && (
        <>
          <IconButton
            icon={TrashIcon}
            label="删除"
            onClick={() => store.remove(filter)}
            {...logged("shanChu", "shanChu", "删除")}
          />
          <i />
          <IconButton
            icon={ArrowUpIcon}
            label="上移"
            onClick={() => store.move(filter, -1)}
            {...logged("shangYi", "shangYi", "上移")}
          />
          <IconButton
            icon={ArrowDownIcon}
            label="下移"
            onClick={() => store.move(filter, 1)}
            {...logged("xiaYi", "xiaYi", "下移")}
          />
        </>
      )}
      {canChange && (
        <IconButton
          icon={visible ? EyeIcon : EyeSlashIcon}
          label={visible ? "关闭" : "开启"}
          onClick={() => store.toggle(filter)}
          {...logged("line_821", "line_821")}
        />
      )}
    </div>
  );
});

const LONGEST = 8;

function NameDialog({ store, name }: { store: FilterStore; name: string }) {
  const [typed, setTyped] = useState(name);
  return (
    <Modal
      opened
      centered
      size={240}
      title="滤镜命名"
      withOverlay={false}
      withCloseButton={false}
      closeOnClickOutside={false}
      onClose={store.stopCreating}
    >
      <form
        className={css.naming}
        onSubmit={(event) => {
          event.preventDefault();
          store.create(typed);
        }}
      >
        <TextInput
          data-autofocus
          aria-label="滤镜命名"
          placeholder="输入滤镜名称"
          maxLength={LONGEST}
          value={typed}
          onChange={({ currentTarget }) => setTyped(currentTarget.value)}
          {...logged("line_905", "line_905")}
        />
        <footer>
          <Button onClick={store.stopCreating}>取消</Button>
          <Button type="submit" variant="filled">
            确认
          </Button>
        </footer>
      </form>
    </Modal>
  );
}
