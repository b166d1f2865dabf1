import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType } from "#common/linkmic.ts";
import { isSameString } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { FoundHosts, HeadphonesHint, NobodySought } from "#pages/linkmicList/Hosts.tsx";
import type { ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { useHostSearch } from "#pages/linkmicList/useHostSearch.tsx";
import { callAndClose, isOwnRoom, reasonOf } from "#pages/linkmicList/workbench.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** A talk with one other host. */
export function HostList() {
  const [search, found] = useHostSearch();
  return (
    <>
      {search}
      {found ? (
        <FoundHosts hosts={found} onInvite={(host) => void invite(host)} />
      ) : (
        <NobodySought />
      )}
      <HeadphonesHint />
    </>
  );
}

async function invite(info: ListedHost): Promise<void> {
  if (isOwnRoom(info.userId)) return;
  const { userId: linkUId, liveId = "" } = info;
  try {
    const { result } = await linkmicApi.checkLinkage({ linkUId, liveId });
    if (!isSameString(result, true)) return;
    callAndClose(IpcChannel.EVENT_SINGLE_LINKMIC_DOCONNECT, { type: LinkMicType.BB, info });
  } catch (error) {
    toast.error(reasonOf(error) || "连麦失败，请确认对方推流状态");
  }
}
