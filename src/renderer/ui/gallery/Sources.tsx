import { UnstyledButton } from "@mantine/core";
import { CaretDownIcon, CaretRightIcon, EyeIcon, ImageIcon } from "@phosphor-icons/react";
import { useState } from "react";

import { IconButton } from "#renderer/ui/IconButton.tsx";
import { SortableTree, type TreeRow } from "#renderer/ui/SortableTree.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

const rows: TreeRow[] = [
  { id: "今晚两件包邮" },
  { id: "1号链接 主人杯" },
  { id: "优惠贴片", children: [{ id: "开窑倒计时" }, { id: "满199减30" }] },
  { id: "开窑花絮.mp4" },
  { id: "主机位 ZV-E10" },
];

/** Sources of a scene, to be dragged. */
export function Sources() {
  const [open, setOpen] = useState(["优惠贴片"]);
  const toggle = (id: string) =>
    setOpen(open.includes(id) ? open.filter((each) => each !== id) : [...open, id]);
  return (
    <SortableTree
      rows={rows}
      openIds={open}
      onDrop={(id, { overId, position }) =>
        toast.info(`${id} → ${overId} ${position}`, { key: "drop" })
      }
    >
      {(row, { isGroup, isOpen, depth, isCopy }) => {
        const Fold = isOpen ? CaretDownIcon : CaretRightIcon;
        return (
          <div className={css.source} data-inside={depth || undefined}>
            {isGroup ? (
              <UnstyledButton aria-label="展开" onClick={() => toggle(row.id)}>
                <Fold size={18} />
              </UnstyledButton>
            ) : (
              <ImageIcon size={18} />
            )}
            <span className="grow cut">{row.id}</span>
            {!isCopy && <IconButton icon={EyeIcon} label="隐藏" />}
          </div>
        );
      }}
    </SortableTree>
  );
}
