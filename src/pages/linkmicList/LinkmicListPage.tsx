import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType } from "#common/linkmic.ts";
import type { MultiLinkEntry } from "#common/linkmic.ts";
import { ContestList } from "#pages/linkmicList/ContestList.tsx";
import { FansWaiting } from "#pages/linkmicList/FansWaiting.tsx";
import { HostList } from "#pages/linkmicList/HostList.tsx";
import { MultiContestList } from "#pages/linkmicList/MultiContestList.tsx";
import { MultiList } from "#pages/linkmicList/MultiList.tsx";
import { workbench } from "#pages/linkmicList/workbench.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

/** The seat that is to be filled, and in what kind of call. */
interface Seat {
  readonly type: number | undefined;
  readonly targetIndex: number;
  readonly entryInfo: MultiLinkEntry | undefined;
}

const seatOf = (given: {
  type?: LinkMicType | `${LinkMicType}` | undefined;
  targetIndex?: number | undefined;
  entryInfo?: MultiLinkEntry | undefined;
}): Seat => ({
  type: given.type === undefined ? undefined : Number(given.type),
  targetIndex: given.targetIndex ?? 0,
  entryInfo: given.entryInfo,
});

/** Whom the host can call. He chooses; the workbench calls. */
export function LinkmicListPage() {
  const [seat, setSeat] = useState<Seat>();
  useEffect(() => {
    void workbench.opened.then((given) => setSeat(seatOf(given)));
    // an open window turns to the next empty seat
    return workbench.on({
      [IpcChannel.EVENT_LINKMIC_UPDATE_TARGET_INVITE_INDEX]: (given) => setSeat(seatOf(given)),
    });
  }, []);
  const isContestOfSeveral = seat?.type === LinkMicType.BB_MULTI_PK;
  return (
    <WindowFrame
      title={isContestOfSeveral ? "多人PK" : "连麦列表"}
      {...(isContestOfSeveral && { subTitle: "最多支持4人连麦pk" })}
    >
      {seat && <List {...seat} />}
    </WindowFrame>
  );
}

function List({ type, targetIndex, entryInfo }: Seat) {
  switch (type) {
    case LinkMicType.BC:
      return <FansWaiting />;
    case LinkMicType.BB:
      return <HostList />;
    case LinkMicType.BB_PK:
      return <ContestList />;
    case LinkMicType.BB_MULTI:
      return <MultiList key={entryInfo?.config} targetIndex={targetIndex} entryInfo={entryInfo} />;
    case LinkMicType.BB_MULTI_PK:
      return <MultiContestList targetIndex={targetIndex} />;
    default:
      return null;
  }
}
