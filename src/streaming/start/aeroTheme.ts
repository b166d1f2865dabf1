import { DialogResult } from "#common/dialogResult.ts";
import { isWin7or8 } from "#renderer/base/pageSurroundings.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";

/** Old systems show live pictures in windows only under one of their themes. */
export async function checkTheme(streamSdk: StreamSdk): Promise<void> {
  if (!isWin7or8 || streamSdk.aeroEnabled()) return;
  const answer = await confirm({
    content:
      "目前Win7系统仅支持Aero主题，请点击按钮重试，或手动切换至Aero主题，切换方式为：桌面右键-个性化-主题。",
    okText: "确定",
  });
  if (answer === DialogResult.confirm) streamSdk.setAeroEnabled(1);
}
