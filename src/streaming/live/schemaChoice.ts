import { SchemaType } from "#common/deepLinks.ts";
import { DialogResult } from "#common/dialogResult.ts";
import { DeepLinkChannel } from "#common/ipcChannel.ts";
import { isSameString } from "#common/text.ts";
import { userCheckApi } from "#gateway/client/api/userCheckApi.ts";
import { hearMain, tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import waitingFans from "#streaming/live/waiting.svg";
import { leaveForLogin } from "#streaming/state/ownWindow.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import type { MainNews } from "#windows/mainContract.ts";

type Link = MainNews[typeof DeepLinkChannel.SCHEMA_HANDLE];

const { CHOICE } = SchemaType;

/** A link from the service's own console names a live: it becomes this window's. */
export function followChoiceLinks(): () => void {
  const end = hearMain(DeepLinkChannel.SCHEMA_HANDLE, (link) => {
    rendererLogger.info("SCHEMA_HANDLE", link.type, link.params["liveId"]); // not its token
    if (link.type === CHOICE) void chooseLive(link);
  });
  tellMain(DeepLinkChannel.SCHEMA_SET_CAN, { type: CHOICE, can: true });
  return end;
}

/** The token proves that the link was made for the host who is signed in. */
async function chooseLive({ params, extend }: Link): Promise<void> {
  rendererLogger.info("[autoChoiceLiveHandle] start");
  const { streaming, schemaStore } = rootStore();
  const { liveId, token, logUuid, logPreTime } = params;
  if (streaming.currentLiveDetail || !liveId || !token) {
    const hasLive = Boolean(streaming.currentLiveDetail);
    rendererLogger.info("[autoChoiceLiveHandle fail] zdv room states: ", hasLive);
    return;
  }
  let isOurs: boolean;
  try {
    const { result } = await userCheckApi.checkClientUser({ uuid: token });
    isOurs = isSameString(result, true);
  } catch (error) {
    rendererLogger.info("[autoChoiceLiveHandle fail]", error);
    toast.error(String(error));
    return;
  }
  if (!isOurs) {
    rendererLogger.info("[autoChoiceLiveHandle fail]");
    await offerOtherAccount();
    return;
  }
  schemaStore.setInitLiveId(liveId);
  schemaStore.schemaOpenType = extend.schemaOpenType;
  schemaStore.logInfoMap.set(CHOICE, {
    ...(logUuid && { logUuid }),
    ...(logPreTime && { logPreTime }),
    ...(extend.startTime && { startTime: extend.startTime }),
  });
  pageState.setSelectorVisible(true);
}

async function offerOtherAccount(): Promise<void> {
  const answer = await confirm({
    contentIcon: waitingFans,
    content: "您当前登录账号与Orvessa直播中控台账号不一致",
    subContent: "是否要切换为中控台账号登陆?",
    okText: "切换账号",
    showCancel: true,
    cancelText: "取消",
  });
  if (answer !== DialogResult.confirm) return;
  tellMain(DeepLinkChannel.SCHEMA_LEAVE, {});
  await leaveForLogin();
}
