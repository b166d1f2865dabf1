import { Button, Loader } from "@mantine/core";
import { ShuffleIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType, PkScoreType } from "#common/linkmic.ts";
import { isSameString } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import {
  FoundHosts,
  GhostPeople,
  HeadphonesHint,
  Hosts,
  NobodyThere,
} from "#pages/linkmicList/Hosts.tsx";
import { applyHotStreamPushUserId, type ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { Matching } from "#pages/linkmicList/matching.ts";
import { useHostSearch } from "#pages/linkmicList/useHostSearch.tsx";
import {
  callAndClose,
  currentLiveId,
  isOwnRoom,
  reasonOf,
  workbench,
} from "#pages/linkmicList/workbench.ts";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/linkmicList/LinkmicList.module.css";

/** An opponent for a contest of two: by chance, by name, or out of those who are on the air. */
export function ContestList() {
  const [search, found] = useHostSearch();
  const square = useFetching("[linkmic]queryLinkmicSquare error：", querySquare);
  const [isMatching, setMatching] = useState(false);
  const [matching] = useState(
    () =>
      new Matching((host) => {
        setMatching(false);
        void invite(host, "random");
      }),
  );
  useEffect(() => {
    const close = () => {
      if (!matching.isOn) return;
      matching.end(false);
      workbench.say(IpcChannel.SHOW_TOAST, { content: "已结束PK连麦匹配" });
    };
    addEventListener("pagehide", close);
    return () => {
      removeEventListener("pagehide", close);
      matching.end(false);
    };
  }, [matching]);

  const choose = async (host: ListedHost) => {
    if (await invite(host, found ? "search" : "square")) matching.end(false);
  };
  const onInvite = (host: ListedHost) => void choose(host);
  return (
    <>
      {search}
      <section className={css.chance}>
        <i>{isMatching ? <Loader size={22} /> : <ShuffleIcon size={22} weight="bold" />}</i>
        <div>
          <h2>{isMatching ? "随机PK匹配中..." : "随机PK"}</h2>
          <p>{isMatching ? "正在为你寻找实力相近的对手" : "为你寻找实力相近的对手"}</p>
        </div>
        <Button
          variant={isMatching ? "default" : "filled"}
          onClick={() => {
            if (isMatching) matching.end(true);
            else matching.start();
            setMatching(!isMatching);
          }}
        >
          {isMatching ? "取消匹配" : "发起随机PK"}
        </Button>
      </section>
      {found ? (
        <FoundHosts hosts={found} onInvite={onInvite} />
      ) : (
        <>
          <h2 className={css.title}>PK广场</h2>
          <Fetched from={square} ghosts={<GhostPeople />} empty={<NobodyThere />}>
            {(hosts) => <Hosts hosts={hosts} onInvite={onInvite} />}
          </Fetched>
        </>
      )}
      <HeadphonesHint />
    </>
  );
}

const querySquare = async () =>
  applyHotStreamPushUserId((await linkmicApi.getLinkSquare({ liveId: currentLiveId() })).result);

/** Gives whether the workbench calls him now. */
async function invite(info: ListedHost, source: "random" | "search" | "square"): Promise<boolean> {
  if (isOwnRoom(info.userId)) return false;
  const { userId: linkUId, liveId = "" } = info;
  const pkType = PkScoreType.AWARD;
  try {
    const { result } = await linkmicApi.checkLinkage({ linkUId, liveId, pkType });
    if (!isSameString(result, true)) return false;
    callAndClose(IpcChannel.EVENT_SINGLE_LINKMIC_DOCONNECT, {
      type: LinkMicType.BB_PK,
      source,
      pkType,
      pkTheme: "",
      info,
    });
    return true;
  } catch (error) {
    toast.error(reasonOf(error) || "连麦失败，请确认对方推流状态");
    return false;
  }
}
