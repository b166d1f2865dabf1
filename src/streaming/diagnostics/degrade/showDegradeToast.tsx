import { Anchor } from "@mantine/core";

import { toast } from "#renderer/ui/toast.tsx";
import { openRoomStatus } from "#streaming/diagnostics/openRoomStatus.ts";
import { Matter } from "#streaming/sdk/matters.ts";

/** The program does with less from now on; the host can read what and why. */
export function showDegradeToast(text: string, seconds: number): void {
  toast.error(
    <>
      {text}
      <Anchor component="button" ml={8} onClick={() => openRoomStatus()}>
        点击查看
      </Anchor>
    </>,
    { about: Matter.MACHINE, seconds },
  );
}
