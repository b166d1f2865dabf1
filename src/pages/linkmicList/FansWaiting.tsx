import { Button, Pagination } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useRef } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type { WaitingFan } from "#gateway/protocol/calls/linkMic.ts";
import { GhostPeople, Nobody } from "#pages/linkmicList/Hosts.tsx";
import { reasonOf, workbench } from "#pages/linkmicList/workbench.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { formatMoment } from "#renderer/base/formats.ts";
import { localStore } from "#renderer/base/stores.ts";
import { Fetched } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { RefreshButton } from "#renderer/ui/RefreshButton.tsx";

import css from "#pages/linkmicList/LinkmicList.module.css";

const PAGE = 10;
/** Milliseconds: viewers come, go and are called while the list is open. */
const FOLLOW_EVERY = 3000;

interface WaitingPage {
  readonly total?: number;
  readonly currentPage?: number;
  readonly pageSize?: number;
  readonly resultList?: readonly WaitingFan[];
}

/** Viewers of the live who ask to be called. */
export const FansWaiting = observer(function FansWaiting() {
  const wanted = useRef(1);
  const waiting = useFetching(
    "[linkmic]queryFansWaitingList fail",
    () => queryPage(wanted.current),
    reasonOf,
  );
  useEffect(() => {
    const follow = setInterval(() => {
      if (waiting.value) void waiting.load();
    }, FOLLOW_EVERY);
    return () => clearInterval(follow);
  }, [waiting]);
  const open = (page: number) => {
    wanted.current = page;
    void waiting.refresh();
  };
  const { total = 0, currentPage = 1, pageSize = PAGE } = waiting.value ?? {};
  return (
    <>
      <h2 className={css.title}>
        <span className="grow">连麦申请{waiting.value && `：${total}`}</span>
        <RefreshButton onClick={() => open(1)} />
      </h2>
      <Fetched from={waiting} ghosts={<GhostPeople height={72} />}>
        {({ resultList = [] }) =>
          resultList.length === 0 ? (
            <Nobody>暂无数据</Nobody>
          ) : (
            <ul className={css.list} data-tall>
              {resultList.map((fan) => (
                <li key={fan.userId}>
                  <img src={avatarAddress(fan.userId)} alt="" />
                  <b className="cut">
                    {fan.userNick}
                    {fan.levelIcon && <img src={fan.levelIcon} alt="" />}
                  </b>
                  <Button size="xs" radius="xl" variant="light" onClick={() => call(fan)}>
                    连麦
                  </Button>
                  <span className="cut">{fan.reason}</span>
                  <span className="cut">{timeOf(fan)}</span>
                </li>
              ))}
            </ul>
          )
        }
      </Fetched>
      {total > 0 && (
        <Pagination
          className={css.pages}
          size="sm"
          value={currentPage}
          total={Math.ceil(total / pageSize)}
          onChange={open}
        />
      )}
    </>
  );
});

async function queryPage(pageNum: number): Promise<WaitingPage> {
  const { topic } = localStore.get(StoreKey.CURRENT_LIVE_DETAIL) ?? {};
  if (!topic) throw new Error("直播信息获取失败，请重试");
  try {
    return await linkmicApi.queryFansWaitingList({ topic, pageNum, pageSize: PAGE });
  } catch (error) {
    throw new Error(`【网络异常】${reasonOf(error)}`, { cause: error });
  }
}

function timeOf({ waitingTimeStamp = "" }: WaitingFan): string {
  const time = Number.parseInt(waitingTimeStamp, 10);
  return Number.isNaN(time) ? "" : formatMoment(time);
}

/** The window stays: others may wait too. */
function call(info: WaitingFan): void {
  workbench.say(IpcChannel.EVENT_SINGLE_LINKMIC_DOCONNECT, { type: LinkMicType.BC, info });
}
