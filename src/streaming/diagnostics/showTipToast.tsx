import { Anchor } from "@mantine/core";

import { TipLevel } from "#common/exceptions.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Matter } from "#streaming/sdk/matters.ts";

export interface ToastTip {
  readonly key: string;
  readonly about?: Matter | undefined;
  readonly text: string;
  readonly level: TipLevel;
  readonly seconds: number;
  readonly fix?: { readonly text: string; run(): void } | undefined;
  /** What the analytics knows its button by. */
  readonly mark?: object;
  readonly onClose: () => void;
}

/** A finding in a toast, with a button that mends it. */
export function showTipToast({
  key,
  about,
  text,
  level,
  seconds,
  fix,
  mark,
  onClose,
}: ToastTip): void {
  const run = () => {
    toast.close(key);
    onClose();
    fix?.run();
  };
  toast[level === TipLevel.ERROR ? "error" : "warning"](
    <>
      {text}
      {fix && (
        <Anchor component="button" ml={8} onClick={run} {...mark}>
          {fix.text}
        </Anchor>
      )}
    </>,
    { key, seconds, onClose, ...(about && { about }) },
  );
}
