import { Tooltip, UnstyledButton } from "@mantine/core";
import { UsersThreeIcon } from "@phosphor-icons/react";
import { useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import type { MultiLinkEntry } from "#common/linkmic.ts";
import { isSameString } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { FoundHosts, HeadphonesHint, NobodySought } from "#pages/linkmicList/Hosts.tsx";
import type { ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { useHostSearch } from "#pages/linkmicList/useHostSearch.tsx";
import { callAndClose, isOwnRoom, reasonOf } from "#pages/linkmicList/workbench.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { Fetched, GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/linkmicList/LinkmicList.module.css";

/** A seat of a room for several: first how large the room is, then who comes. */
export function MultiList(props: { targetIndex: number; entryInfo: MultiLinkEntry | undefined }) {
  const [entry, setEntry] = useState(props.entryInfo);
  if (!entry) return <EntryChoice onChoose={setEntry} />;
  return <Search entry={entry} targetIndex={props.targetIndex} />;
}

function EntryChoice({ onChoose }: { onChoose(entry: MultiLinkEntry): void }) {
  const known = useFetching("[linkmic]queryMultiLayoutConfig fail", queryEntries);
  return (
    <>
      <h2 className={css.title}>选择连麦人数</h2>
      <Fetched
        from={known}
        ghosts={
          <Ghosts count={4} className={css.entries}>
            <GhostBlock height={92} />
          </Ghosts>
        }
      >
        {(entries) => (
          <div className={css.entries}>
            {entries.map((entry) => (
              <Tooltip
                key={entry.config}
                label={`开播中账号可参与连线，最多支持${entry.parsedConfig.maxUsersCount}人`}
              >
                <UnstyledButton onClick={() => onChoose(entry)}>
                  {entry.icon ? <img src={entry.icon} alt="" /> : <UsersThreeIcon size={32} />}
                  {entry.name}
                </UnstyledButton>
              </Tooltip>
            ))}
          </div>
        )}
      </Fetched>
      <HeadphonesHint />
    </>
  );
}

async function queryEntries(): Promise<readonly MultiLinkEntry[]> {
  const { configs = [] } = await linkmicApi.queryMultiLayoutConfig();
  return configs.map((one) => {
    const parsedConfig = (safeJsonParse(one.config) ?? {}) as MultiLinkEntry["parsedConfig"];
    return { ...one, parsedConfig };
  });
}

function Search({ entry, targetIndex }: { entry: MultiLinkEntry; targetIndex: number }) {
  const [search, found] = useHostSearch();
  const invite = async (info: ListedHost) => {
    if (isOwnRoom(info.userId)) return;
    const { userId: linkUId, liveId = "" } = info;
    try {
      const { result } = await linkmicApi.checkMultiInvite({ linkUId, liveId });
      if (!isSameString(result, true)) {
        toast.error("对方不支持多人连麦");
        return;
      }
      const invitation = { info, targetIndex, entryInfo: entry };
      callAndClose(IpcChannel.EVENT_MULTI_LINKMIC_DOCONNECT, invitation);
    } catch (error) {
      toast.error(reasonOf(error));
    }
  };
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
