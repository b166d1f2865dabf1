import { makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType, PkStatus } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type { LinkageGame, PkGame } from "#gateway/protocol/calls/linkMic.ts";
import { closeWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Display, DisplayBox } from "#streaming/sdk/models/display.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { InviteState } from "#streaming/state/callStates.ts";
import { CONTROL_BAR, layOutLinkmic, seatCount } from "#streaming/state/linkmicLayout.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import type { ChosenPeer, MultiLinkEntry } from "#windows/linkmicList.ts";
import { projection } from "#windows/projection.ts";

const NO_BOX: DisplayBox = { x: 0, y: 0, width: 0, height: 0 };
const POLL = { ending: 1000, running: 3000 };
const REFUSED_SEAT_STAYS = 2000;
const RESULT_SHOWN = 10_000;
const RESULT_KEPT = 60_000;

/** Another host or a viewer, as far as he is known here. */
export type PeerInfo = ChosenPeer & { readonly avatar?: string };

/** A seat of the room. */
export interface LinkmicPeer {
  readonly index: number;
  readonly info?: PeerInfo | undefined;
  /** Once his picture has come. */
  readonly source?: Source | undefined;
  readonly size?: { readonly width: number; readonly height: number };
  readonly muted: boolean;
  readonly status: InviteState;
  readonly box?: DisplayBox;
  /** He has left a contest: his name and score stay until it is over. */
  readonly hasLeft?: boolean;
}

/** What the caller's program says of him and his call. */
export type CallerRecord = Readonly<Record<string, unknown>>;

export interface IncomingCall {
  readonly userId: string;
  /** The room to which he is called: each call has its own. */
  readonly channel: string;
  readonly linkType: LinkMicType;
  readonly ext: CallerRecord;
  /** He has answered it, or was calling that host himself: nobody asks him. */
  readonly isTaken?: boolean;
}

export interface PkProgress {
  readonly pkStatus: PkStatus;
  /** Seconds. */
  readonly pkRemainingTime: number;
}

type Timer = ReturnType<typeof setTimeout>;

/** The room in which hosts and viewers talk with each other on air. */
export class LinkmicStore {
  /** None while no room is open. */
  linkmicType: LinkMicType | undefined = undefined;
  /** A contest of two. */
  linkmicPkGameInfo: PkGame | undefined = undefined;
  readonly selfControlBarHeight = CONTROL_BAR;
  linkmicPeerUserId = "";
  /** Where contests of several belong. */
  linkageRoomId = "";
  channelId: string | undefined = undefined;
  linkmicOriginScreenBox = NO_BOX;
  showLinkmicPanel = false;
  linkmicSourceHeight = 0;
  linkmicScene: Scene | undefined = undefined;
  /** Where the preview stands while a room is open. */
  linkmicTranslatedPreviewBox = NO_BOX;
  linkmicProjectionScene: Scene | undefined = undefined;
  linkmicDisplay: Display | undefined = undefined;
  linkmicDisplayBox = NO_BOX;
  linkmicPkStatus: PkProgress | undefined = undefined;
  showPkResult = false;
  singleLinkmicRoomInfo: PeerInfo | undefined = undefined;
  singleLinkmicFansInfo: PeerInfo | undefined = undefined;
  linkmicPkStatusPollingTimer: Timer | undefined = undefined;
  isMultiLinkmicHost = false;
  multiLinkmicEntryInfo: MultiLinkEntry | undefined = undefined;
  /** Another host has muted this one: his own viewers still hear him. */
  isMutedByOther = false;
  /** A call that waits for the host's answer. */
  incomingCallInfo: IncomingCall | undefined = undefined;
  /** By seat; nothing for an empty one. */
  linkmicPeersInfo: readonly (LinkmicPeer | undefined)[] = [];
  mutedPeersMap: Readonly<Record<string, boolean>> = {};
  /** A contest of several. */
  linkmicGameInfo: LinkageGame | undefined = undefined;
  linkmicUserLeftTimerMap: Readonly<Record<number, Timer>> = {};

  constructor() {
    const plain = { selfControlBarHeight: false } as const;
    makeAutoObservable(this, plain, { autoBind: true, deep: false });
  }

  get isForSeveral(): boolean {
    return (
      this.linkmicType === LinkMicType.BB_MULTI || this.linkmicType === LinkMicType.BB_MULTI_PK
    );
  }

  get isContestOn(): boolean {
    const { pkStatus } = this.linkmicPkStatus ?? {};
    return (
      pkStatus !== undefined &&
      pkStatus !== PkStatus.PkStatus_NULL &&
      pkStatus !== PkStatus.PkStatus_BeforePreparing
    );
  }

  /** How many may be in the room beside the host. */
  get seats(): number {
    const { maxUsersCount } = this.multiLinkmicEntryInfo?.parsedConfig ?? {};
    return seatCount(this.isForSeveral, maxUsersCount);
  }

  // the layout

  initPanelByOriginPreviewBox(box: DisplayBox): void {
    const layout = layOutLinkmic(box, this.seats, this.isForSeveral);
    this.linkmicOriginScreenBox = layout.origin;
    this.linkmicSourceHeight = layout.tileHeight;
    this.linkmicTranslatedPreviewBox = layout.preview;
    this.linkmicDisplayBox = layout.guests;
    this.linkmicPeersInfo = Array.from(
      { length: Math.max(this.seats, this.linkmicPeersInfo.length) },
      (_, index) => {
        const seat = this.linkmicPeersInfo[index];
        const tile = layout.seats[index];
        return seat && tile ? { ...seat, box: tile } : seat;
      },
    );
  }

  updatePanelByOriginPreviewBox(box: DisplayBox): void {
    this.initPanelByOriginPreviewBox(box);
    this.showLinkmicPanel = true;
  }

  // the room

  setLinkmicRoomId(id: string): void {
    this.linkageRoomId = id;
  }

  onChannelIdUpdate(id: string | undefined): void {
    this.channelId = id;
    if (id) localStore.set(StoreKey.LINK_MIC_LAST_CHANNELID, id);
    else localStore.delete(StoreKey.LINK_MIC_LAST_CHANNELID);
  }

  updateLinkmicType(type: LinkMicType | undefined): void {
    this.linkmicType = type;
    this.stopPkStatusPolling();
  }

  clearLinkmicLayoutInfo(): void {
    this.multiLinkmicEntryInfo = undefined;
    this.linkmicPeersInfo = [];
  }

  resetPkData(): void {
    this.linkmicGameInfo = undefined;
    this.stopPkStatusPolling();
  }

  /** Ends everything: nothing of one call may reach into the next. */
  clearLinkmicStatus(): void {
    if (this.linkmicScene && this.linkmicProjectionScene) {
      closeWindow(projection, { id: this.linkmicScene.id, type: ProjectionKind.LINKMIC });
      this.linkmicProjectionScene.release();
      this.linkmicProjectionScene = undefined;
    }
    this.linkmicScene?.release();
    for (const timer of Object.values(this.linkmicUserLeftTimerMap)) clearTimeout(timer);
    this.linkmicUserLeftTimerMap = {};
    this.linkageRoomId = "";
    this.showLinkmicPanel = false;
    this.onChannelIdUpdate(undefined);
    this.isMultiLinkmicHost = false;
    this.isMutedByOther = false;
    this.linkmicPeersInfo = [];
    this.linkmicOriginScreenBox = NO_BOX;
    this.linkmicTranslatedPreviewBox = NO_BOX;
    this.linkmicDisplayBox = NO_BOX;
    this.linkmicSourceHeight = 0;
    this.linkmicScene = undefined;
    this.linkmicDisplay = undefined; // its element closes it
    this.incomingCallInfo = undefined;
    this.multiLinkmicEntryInfo = undefined;
    this.linkmicType = undefined;
    this.linkmicPkStatus = undefined;
    this.linkmicPkGameInfo = undefined;
    this.showPkResult = false;
    this.mutedPeersMap = {};
    this.resetPkData();
  }

  // the seats

  indexOfUser(userId: unknown): number {
    return this.linkmicPeersInfo.findIndex(
      (seat) => seat?.info && textOf(seat.info.userId) === textOf(userId),
    );
  }

  setSeat(index: number, changes: Partial<LinkmicPeer>): void {
    if (changes.info) {
      // who comes back may be given another seat
      const old = this.indexOfUser(changes.info.userId);
      if (old !== index) this.onUserLeft(old);
    }
    const seats = [...this.linkmicPeersInfo];
    while (seats.length <= index) seats.push(undefined);
    const empty = { index, muted: false, status: InviteState.NULL };
    seats[index] = {
      ...empty,
      ...seats[index],
      ...(changes.info && { hasLeft: false }),
      ...changes,
    };
    this.linkmicPeersInfo = seats;
  }

  onUserLeft(index: number, { needPreserveInfo = false } = {}): void {
    const seat = this.linkmicPeersInfo[index];
    if (!seat) return;
    const userId = textOf(seat.info?.userId);
    if (seat.source) this.linkmicScene?.removeSource(seat.source);
    if (this.linkmicProjectionScene) {
      for (const id of projectedIds(userId)) this.linkmicProjectionScene.removeSourceById(id);
      broadcastProjectionRelayout();
    }
    this.setSeat(index, {
      source: undefined,
      muted: false,
      status: InviteState.NULL,
      ...(needPreserveInfo ? { hasLeft: true } : { info: undefined, hasLeft: false }),
    });
  }

  onUserLeftById(userId: unknown): void {
    this.onUserLeft(this.indexOfUser(userId));
  }

  onUserAccept(index: number): void {
    this.setSeat(index, { status: InviteState.ACCEPT });
  }

  /** The seat says for a moment why nobody comes. */
  onUserAnswerFailWithStatus(index: number, status: InviteState, onDone: () => void): void {
    this.setSeat(index, { status });
    this.keepSeat(index);
    const timer = setTimeout(() => {
      this.keepSeat(index);
      this.onUserLeft(index);
      onDone();
    }, REFUSED_SEAT_STAYS);
    this.linkmicUserLeftTimerMap = { ...this.linkmicUserLeftTimerMap, [index]: timer };
  }

  /** A refused seat that is used again is not emptied. */
  keepSeat(index: number): void {
    const { [index]: timer, ...others } = this.linkmicUserLeftTimerMap;
    clearTimeout(timer);
    this.linkmicUserLeftTimerMap = others;
  }

  cleanPeersWithoutSource(): void {
    for (const [index, seat] of this.linkmicPeersInfo.entries()) {
      if (!seat?.info || seat.source) continue;
      this.keepSeat(index);
      this.setSeat(index, { info: undefined, muted: false, status: InviteState.NULL });
    }
  }

  // voices

  updateMuteById(userId: unknown, muted: boolean): void {
    const index = this.indexOfUser(userId);
    if (index >= 0) this.setSeat(index, { muted });
  }

  getLinkmicPeerNickById(userId: unknown): string | undefined {
    return this.linkmicPeersInfo[this.indexOfUser(userId)]?.info?.userNick;
  }

  /** The others in the room can hear this host. */
  get multiLinkmicLocalVoiceEnabled(): boolean {
    return isMicrophoneOpen() && !this.isMutedByOther;
  }

  /** As another host wants it; it opens no microphone. */
  updateLocalVoiceEnabled(enabled: boolean): void {
    const before = this.multiLinkmicLocalVoiceEnabled;
    this.isMutedByOther = !enabled;
    if (before !== this.multiLinkmicLocalVoiceEnabled)
      toast.success(enabled ? "已解除静音" : "已静音");
    this.reportLocalVoice();
  }

  reportLocalVoice(): void {
    if (!this.channelId) return;
    const tracksMask = this.multiLinkmicLocalVoiceEnabled ? 0 : 1;
    const data = { tracksMask, entryInfo: this.multiLinkmicEntryInfo };
    linkmicApi
      .reportMultiAnchorData({ channelId: this.channelId, data: JSON.stringify(data) })
      .catch((error: unknown) => rendererLogger.info("[linkmic]reportMultiAnchorData fail", error));
  }

  // contests

  updatePkStatus(status: PkProgress): void {
    this.linkmicPkStatus = status;
    if (this.isContestOn) return;
    for (const [index, seat] of this.linkmicPeersInfo.entries())
      if (seat?.hasLeft) this.onUserLeft(index);
  }

  stopPkStatusPolling(): void {
    if (this.linkmicPkStatusPollingTimer === undefined) return;
    console.log("[linkmic]stopPkStatusPolling", this.linkmicPkStatusPollingTimer);
    clearInterval(this.linkmicPkStatusPollingTimer);
    this.linkmicPkStatusPollingTimer = undefined;
  }

  /** Asks again and again until it is stopped; an answer that comes later is dropped. */
  #poll(every: number, ask: () => Promise<() => void>): void {
    this.stopPkStatusPolling();
    const timer = setInterval(() => {
      ask().then(
        (take) => {
          if (timer === this.linkmicPkStatusPollingTimer) take();
        },
        (error: unknown) => console.log("Polling error:", error),
      );
    }, every);
    this.linkmicPkStatusPollingTimer = timer;
  }

  /** How a contest of several stands. */
  pollingPkDetail({
    data: [query],
    option: { wait = POLL.running } = {},
  }: {
    data: [query: Parameters<typeof linkmicApi.queryLinkageGame>[0]];
    option?: { wait?: number };
  }): void {
    this.#poll(wait, async () => {
      const seated = this.linkmicPeersInfo.flatMap((seat) => seat?.info?.userId ?? []);
      const anchorIds = [ownId(), ...seated].map(textOf);
      const game = await linkmicApi.queryLinkageGame({ anchorIds, ...query });
      return () => {
        this.linkmicGameInfo = game;
      };
    });
  }

  /** How a contest of two stands, from its first sign on. */
  checkPollingPkStatus(): void {
    const { pkStatus } = this.linkmicPkStatus ?? {};
    const isOn = pkStatus === PkStatus.PkStatus_Preparing || pkStatus === PkStatus.PkStatus_Linking;
    if (this.linkmicType !== LinkMicType.BB_PK || this.linkmicPkStatusPollingTimer || !isOn) return;
    console.log("[linkmic]startPkStatusPolling");
    const isEnding = textOf(this.linkmicPkGameInfo?.gameStatus) === "-1";
    this.#poll(isEnding ? POLL.ending : POLL.running, async () => {
      const held = this.linkmicPkGameInfo;
      if (!held) return () => {};
      const { model } = await linkmicApi.queryPkGame({ pkId: held.pkId });
      const game = model?.bbLinkPkGameDTO;
      return () => {
        // the record before this one is judged: a result is seen once it has been read twice
        this.checkStopPkLinkmic();
        if (game) this.linkmicPkGameInfo = withRisingScores(game, held);
      };
    });
  }

  /** The end of a contest of two, once the service has closed it. */
  checkStopPkLinkmic(): void {
    const { pkId, gameStatus, gameResult } = this.linkmicPkGameInfo ?? {};
    const isOver = gameStatus !== undefined && Number(gameStatus) < 0;
    if (this.linkmicPkStatus?.pkStatus !== PkStatus.PkStatus_Ending || !isOver || !gameResult)
      return;
    this.stopPkStatusPolling();
    const scoreOf = (userId: string) => Number(gameResult.score?.[userId] ?? 0);
    linkmicApi
      .reportPkScore({
        pkId,
        liveId: localStore.get(StoreKey.CURRENT_LIVE_ID),
        ourScore: scoreOf(ownId()),
        opponentScore: scoreOf(this.linkmicPeerUserId),
      })
      .catch((error: unknown) => rendererLogger.info("[linkmic]reportPkScore fail", error));
    this.showPkResult = true;
    setTimeout(() => {
      this.showPkResult = false;
    }, RESULT_SHOWN);
    setTimeout(() => {
      const { gameResult: _, ...game } = this.linkmicPkGameInfo ?? { pkId: undefined };
      if (game.pkId !== undefined && textOf(game.pkId) === textOf(pkId))
        this.linkmicPkGameInfo = game;
    }, RESULT_KEPT);
  }
}

export const ownId = () => textOf(localStore.get(StoreKey.LOGIN_ID));

/** A score never goes down, whichever of the service's machines has answered. */
function withRisingScores(game: PkGame, held: PkGame): PkGame {
  const [now, before] = [game.gameResult?.score, held.gameResult?.score];
  if (!now || !before) return game;
  const score = Object.fromEntries(
    Object.entries(now).map(([userId, value]) => [
      userId,
      Math.max(Number(value), Number(before[userId] ?? 0)),
    ]),
  );
  return { ...game, gameResult: { ...game.gameResult, score } };
}

/** The copies of a guest in the window that shows the call elsewhere: his picture and his name. */
export function projectedIds(userId: string): [picture: string, name: string] {
  const picture = `multi_linkmic_source_projection${userId}`;
  return [picture, `multi_linkmic_source_projection_anchorinfo${userId}`];
}

/** The windows that show the call elsewhere fit their pictures in anew. */
export function broadcastProjectionRelayout(): void {
  tellWindow(projection, IpcChannel.EVENT_PROJECTION_RELAYOUT, {});
}
