import { useEffect, useRef } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import type { MultiLinkEntry } from "#common/linkmic.ts";
import { isSameString } from "#common/text.ts";
import { linkmicApi, type MultiPkConfig } from "#gateway/client/api/linkmicApi.ts";
import { FoundHosts, GhostPeople, Hosts, NobodyThere } from "#pages/linkmicList/Hosts.tsx";
import { applyHotStreamPushUserId, type ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { useHostSearch } from "#pages/linkmicList/useHostSearch.tsx";
import { callAndClose, currentLiveId, isOwnRoom, reasonOf } from "#pages/linkmicList/workbench.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/linkmicList/LinkmicList.module.css";

interface Square {
  readonly followed: readonly ListedHost[];
  readonly recommended: readonly ListedHost[];
}

/** A seat in a contest of several. */
export function MultiContestList({ targetIndex }: { targetIndex: number }) {
  const [search, found] = useHostSearch(false);
  const square = useFetching("[linkmic]getAnchorSquare fail", querySquare);
  const isInviting = useRef(false);
  useEffect(() => void getLinkmicPKConfig(), []);

  const invite = async (info: ListedHost) => {
    if (isOwnRoom(info.userId)) return;
    if (isInviting.current) {
      toast.warning("操作频繁，请稍后再试");
      return;
    }
    isInviting.current = true;
    const { userId: linkUId, liveId = "" } = info;
    try {
      const { result } = await linkmicApi.checkLinkage({ linkUId, liveId, pkType: 5 });
      const entryInfo = isSameString(result, true) ? await defaultEntry() : undefined;
      if (!isSameString(result, true)) toast.error("对方不支持多人PK");
      else if (!entryInfo) toast.error("获取PK配置失败");
      else {
        const invitation = { info, targetIndex, entryInfo };
        callAndClose(IpcChannel.EVENT_MULTI_PK_LINKMIC_DOCONNECT, invitation);
      }
    } catch (error) {
      toast.error(reasonOf(error));
    } finally {
      isInviting.current = false;
    }
  };
  const onInvite = (host: ListedHost) => void invite(host);
  return (
    <>
      {search}
      {found ? (
        <FoundHosts hosts={found} onInvite={onInvite} />
      ) : (
        <Fetched from={square} ghosts={<GhostPeople />}>
          {({ followed, recommended }) => (
            <div className={css.square}>
              <h2 className={css.title}>关注主播在线{followed.length}人</h2>
              {followed.length > 0 && <Hosts hosts={followed} onInvite={onInvite} />}
              <h2 className={css.title}>推荐主播</h2>
              {recommended.length > 0 ? (
                <Hosts hosts={recommended} onInvite={onInvite} />
              ) : (
                <NobodyThere isBelow={followed.length > 0} />
              )}
            </div>
          )}
        </Fetched>
      )}
    </>
  );
}

async function querySquare(): Promise<Square> {
  const answer = await linkmicApi.getAnchorSquare({ liveId: currentLiveId() });
  return {
    followed: applyHotStreamPushUserId(answer.followList),
    recommended: applyHotStreamPushUserId(answer.recommendList),
  };
}

let kept: MultiPkConfig | undefined;

async function getLinkmicPKConfig(isForced = false): Promise<MultiPkConfig | undefined> {
  if (kept && !isForced) return kept;
  try {
    kept = await linkmicApi.getMultiPkConfig();
  } catch (error) {
    rendererLogger.error("getLinkmicPKConfig error: ", error);
  }
  return kept;
}

async function defaultEntry(): Promise<MultiLinkEntry | undefined> {
  const { configs, defaultConfigId } = (await getLinkmicPKConfig()) ?? {};
  if (defaultConfigId === undefined) return undefined;
  const config = configs?.find(({ id }) => isSameString(id, defaultConfigId))?.configData;
  const parsedConfig = safeJsonParse(config) as MultiLinkEntry["parsedConfig"] | undefined;
  return config === undefined || !parsedConfig ? undefined : { config, parsedConfig };
}
