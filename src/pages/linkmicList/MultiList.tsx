import { Loader, Tooltip, UnstyledButton } from "@mantine/core";
import { UsersThreeIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { isSameString } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { FoundHosts, HeadphonesHint } from "#pages/linkmicList/Hosts.tsx";
import type { ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { useHostSearch } from "#pages/linkmicList/useHostSearch.tsx";
import { callAndClose, isOwnRoom, reasonOf } from "#pages/linkmicList/workbench.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { MultiLinkEntry } from "#windows/linkmicList.ts";

import css from "#pages/linkmicList/LinkmicList.module.css";

/** A seat of a room for several: first how large the room is, then who comes. */
export function MultiList(props: { targetIndex: number; entryInfo: MultiLinkEntry | undefined }) {
  const [entry, setEntry] = useState(props.entryInfo);
  if (!entry) return <EntryChoice onChoose={setEntry} />;
  return <Search entry={entry} targetIndex={props.targetIndex} />;
}

function EntryChoice({ onChoose }: { onChoose(entry: MultiLinkEntry): void }) {
  const [entries, setEntries] = useState<readonly MultiLinkEntry[]>();
  useEffect(() => {
    linkmicApi.queryMultiLayoutConfig().then(
      ({ configs = [] }) =>
        setEntries(
          configs.map((one) => {
            const parsedConfig = (safeJsonParse(one.config) ??
              {}) as MultiLinkEntry["parsedConfig"];
            return { ...one, parsedConfig };
          }),
        ),
      (error: unknown) => toast.error(reasonOf(error)),
    );
  }, []);
  return (
    <>
      <h2 className={css.title}>选择连麦人数</h2>
      {entries ? (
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
      ) : (
        <p className={css.nobody}>
          <Loader size={24} />
          加载中...
        </p>
      )}
      <HeadphonesHint />
    </>
  );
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
      <FoundHosts hosts={found} onInvite={(host) => void invite(host)} />
      <HeadphonesHint />
    </>
  );
}
