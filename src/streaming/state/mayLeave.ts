import { StoreKey } from "#common/storeKey.ts";
import { isRecording } from "#common/streamState.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm, DialogTitleIcon } from "#renderer/ui/dialogStore.ts";
import { onAir } from "#streaming/state/onAir.ts";

/** Nobody leaves his account in the middle of a live or a recording; he is told why. */
export async function mayLeave(): Promise<boolean> {
  const refusal = reasonToStay();
  if (refusal === undefined) return true;
  const title = "温馨提示";
  await confirm({ title, titleIcon: DialogTitleIcon.INFO, content: refusal, closable: false });
  return false;
}

function reasonToStay(): string | undefined {
  if (onAir.isWanted) return "您当前账号正在直播中，请先结束推流再退出登录";
  return isRecording(localStore.get(StoreKey.RECORD_STATUS))
    ? "录制中，请结束录制再退出登录"
    : undefined;
}
