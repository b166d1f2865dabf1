import { Button } from "@mantine/core";
import { XIcon } from "@phosphor-icons/react";

import { openExternal } from "#renderer/base/openExternal.ts";
import type { GuideItem } from "#renderer/ui/guide/guideConfig.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#renderer/ui/guide/guide.module.css";

/** What is new, and the way to more about it. */
export function GuideFeatureCard(
  props: NonNullable<GuideItem["popoverConfig"]> & { onClose(): void },
) {
  const { title = "", description = "", actionLabel, jumpLink, onClose } = props;
  return (
    <div className={css.feature}>
      <header>
        <h3 className="grow">{title}</h3>
        <IconButton icon={XIcon} label="关闭" onClick={onClose} />
      </header>
      <p>{description}</p>
      {jumpLink && (
        <Button
          size="xs"
          onClick={() => {
            openExternal(jumpLink);
            onClose();
          }}
        >
          {actionLabel || "查看教程"}
        </Button>
      )}
    </div>
  );
}
