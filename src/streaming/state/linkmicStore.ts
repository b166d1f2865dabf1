import { makeAutoObservable } from "mobx";

import { CallState } from "#common/linkmic/callState.ts";
import type { LinkMicType } from "#common/linkmic/linkMicType.ts";
import type { Display, DisplayBox } from "#engine/models/display.ts";
import type { Scene } from "#engine/models/scene.ts";

const NO_BOX: DisplayBox = { x: 0, y: 0, width: 0, height: 0 };

/** Someone in a seat of the room. */
export interface LinkmicPeer {
  index: number;
  info?: { userId: string; userNick?: string; avatar?: string; liveId?: string; roomNum?: string };
  muted: boolean;
}

/** The room in which hosts and viewers talk with each other on air; none is ever open yet. */
export class LinkmicStore {
  /** None while no room is open. */
  linkmicType: LinkMicType | undefined = undefined;
  linkmicStatus: CallState = CallState.ENDED;
  linkmicWebContentId = -1;
  channelId: string | undefined = undefined;
  showLinkmicPanel = false;
  linkmicScene: Scene | undefined = undefined;
  linkmicDisplay: Display | undefined = undefined;
  linkmicOriginScreenBox = NO_BOX;
  /** Where the preview stands while a room is open. */
  linkmicTranslatedPreviewBox = NO_BOX;
  linkmicDisplayBox = NO_BOX;
  /** A call that waits for the host's answer. */
  incomingCallInfo: object | undefined = undefined;
  linkmicPeersInfo: readonly LinkmicPeer[] = [];

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }
}
