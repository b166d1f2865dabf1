import { Anchor } from "@mantine/core";

import { toast } from "#renderer/ui/toast.tsx";
import { streamSynchronStore } from "#streaming/state/streamSynchronStore.ts";

const KEY = "scene download";

/** Scenes on their way from the service take the line that a push needs; the host is told where they are. */
export function isFetchingScenes(): boolean {
  if (!streamSynchronStore.checkIsdownLoadScene()) return false;
  const manage = () => {
    toast.close(KEY);
    streamSynchronStore.changeSynchronDialog(true);
  };
  toast.error(
    <>
      下载场景过程中无法推流，请停止下载后重试 <Anchor onClick={manage}>去管理</Anchor>
    </>,
    { key: KEY },
  );
  return true;
}
