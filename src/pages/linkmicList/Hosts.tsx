import { Button } from "@mantine/core";
import { HeadphonesIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";

import { textOf } from "#common/text.ts";
import type { ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import friends from "#renderer/ui/art/friends.svg";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { Fetched, GhostPerson, Ghosts } from "#renderer/ui/Fetched.tsx";
import type { Fetching } from "#renderer/ui/fetching.ts";

import css from "#pages/linkmicList/LinkmicList.module.css";

/** Hosts with the button that invites them. */
export function Hosts(props: { hosts: readonly ListedHost[]; onInvite(host: ListedHost): void }) {
  return (
    <ul className={css.list}>
      {props.hosts.map((host) => (
        <li key={host.userId}>
          <img src={avatarAddress(host.userId)} alt="" />
          <b className="cut">{host.userNick}</b>
          <Button
            size="xs"
            radius="xl"
            onClick={() => props.onInvite(host)}
            {...clickLog("linkmic-list")("AnchorList__yaoQing", "yaoQing", "邀请连麦")}
          >
            邀请连麦
          </Button>
          <span className="cut">
            ID:{textOf(host.roomNum ?? host.roomId)}
            {host.fansCount ? ` | 粉丝数${host.fansCount}` : ""}
          </span>
        </li>
      ))}
    </ul>
  );
}

/** People on their way into a list. */
export const GhostPeople = ({ height = 52 }: { height?: number }) => (
  <Ghosts count={6} className={css.list}>
    <GhostPerson height={height} />
  </Ghosts>
);

/** What is found by name. */
export function FoundHosts(props: {
  hosts: Fetching<readonly ListedHost[]>;
  onInvite(host: ListedHost): void;
}) {
  return (
    <Fetched from={props.hosts} ghosts={<GhostPeople />} empty={<Nobody>暂无数据</Nobody>}>
      {(hosts) => <Hosts hosts={hosts} onInvite={props.onInvite} />}
    </Fetched>
  );
}

/** What the search is for. */
export const NobodySought = () => <Nobody>搜索主播，邀请他连麦</Nobody>;

/** A list without people. */
export function Nobody({ children }: { children: ReactNode }) {
  return <Empty picture={<img src={friends} alt="" width={112} />}>{children}</Empty>;
}

/** `isBelow`: other hosts stand above it, and a drawing would not fit below them. */
export function NobodyThere({ isBelow = false }: { isBelow?: boolean }) {
  const words = (
    <>
      <strong>暂未有同类型主播正在直播</strong>
      <br />
      可尝试主动搜索或随机PK哟
    </>
  );
  return isBelow ? <p className={css.none}>{words}</p> : <Nobody>{words}</Nobody>;
}

export function HeadphonesHint() {
  return (
    <footer className={css.hint}>
      <HeadphonesIcon size={18} />
      建议戴上耳机后连麦
    </footer>
  );
}
