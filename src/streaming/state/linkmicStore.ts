import { computed, makeAutoObservable } from "mobx";

import { IpcChannel } from "#common/ipcChannel.ts";
import { LinkMicType, type MultiLinkEntry, PkStatus, InviteState } from "#common/linkmic.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { ProjectionKind } from "#common/windowType.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type {
  CallNotes,
  CallSeat,
  IncomingCall,
  PeerInfo,
  PkProgress,
} from "#platform/media/programme/call.ts";
import { closeWindow, tellWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import type { Display, DisplayBox } from "#streaming/sdk/models/display.ts";
import type { Scene } from "#streaming/sdk/models/scene.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { noteCall, running } from "#streaming/sdk/programme.ts";
import { isForSeveral } from "#streaming/state/callStates.ts";
import {
  judgeContest,
  type PkPoll,
  pollContest,
  pollGame,
} from "#streaming/state/contestProgress.ts";
import { CONTROL_BAR, layOutLinkmic, seatCount } from "#streaming/state/linkmicLayout.ts";
import { isMicrophoneOpen } from "#streaming/state/microphone.ts";
import { projection } from "#windows/projection.ts";

const NO_BOX: DisplayBox = { x: 0, y: 0, width: 0, height: 0 };
const REFUSED_SEAT_STAYS = 2000;

/** A seat of the room. */
export interface LinkmicPeer extends CallSeat {
  readonly index: number;
  /** Once his picture has come. */
  readonly source?: Source | undefined;
  readonly box?: DisplayBox | undefined;
}

type Timer = ReturnType<typeof setTimeout>;

const call = computed(() => running().call);

/**
 * The room in which hosts and viewers talk with each other on air: what main's record has of it, and what this page
 * shows of that.
 */
export class LinkmicStore {
  readonly selfControlBarHeight = CONTROL_BAR;
  linkmicOriginScreenBox = NO_BOX;
  /** This page has begun with what an earlier one had left of a call. */
  isTakenUp = false;
  showLinkmicPanel = false;
  linkmicSourceHeight = 0;
  linkmicScene: Scene | undefined = undefined;
  /** Where the preview stands while a room is open. */
  linkmicTranslatedPreviewBox = NO_BOX;
  linkmicProjectionScene: Scene | undefined = undefined;
  linkmicDisplay: Display | undefined = undefined;
  linkmicDisplayBox = NO_BOX;
  showPkResult = false;
  linkmicPkStatusPollingTimer: Timer | undefined = undefined;
  linkmicUserLeftTimerMap: Readonly<Record<number, Timer>> = {};
  /** The pictures of the guests, by seat. */
  guestSources: Readonly<Record<number, Source>> = {};
  /** Where they stand, by seat. */
  tiles: readonly DisplayBox[] = [];

  constructor() {
    const plain = { selfControlBarHeight: false } as const;
    makeAutoObservable(this, plain, { autoBind: true, deep: false });
  }

  // the record

  get notes(): CallNotes {
    return call.get().notes;
  }

  note(changes: Partial<CallNotes>): void {
    noteCall({ ...this.notes, ...changes });
  }

  /** None while no room is open. */
  get linkmicType(): LinkMicType | undefined {
    return this.notes.type;
  }

  /** A contest of two. */
  get linkmicPkGameInfo() {
    return this.notes.contest;
  }

  get linkmicPeerUserId(): string {
    return this.notes.peer ?? "";
  }

  /** Where contests of several belong. */
  get linkageRoomId(): string {
    return this.notes.contestRoom ?? "";
  }

  get channelId(): string | undefined {
    return call.get().room.channel;
  }

  get linkmicPkStatus(): PkProgress | undefined {
    return this.notes.progress;
  }

  get isMultiLinkmicHost(): boolean {
    return this.notes.isHost ?? false;
  }

  get multiLinkmicEntryInfo(): MultiLinkEntry | undefined {
    return this.notes.entry;
  }

  /** Another host has muted this one: his own viewers still hear him. */
  get isMutedByOther(): boolean {
    return this.notes.isMutedByOther ?? false;
  }

  /** A call that waits for the host's answer. */
  get incomingCallInfo(): IncomingCall | undefined {
    return this.notes.asked;
  }

  get mutedPeersMap(): Readonly<Record<string, boolean>> {
    return this.notes.mutedPeers ?? {};
  }

  /** A contest of several. */
  get linkmicGameInfo() {
    return this.notes.game;
  }

  /** By seat; nothing for an empty one. */
  get linkmicPeersInfo(): readonly (LinkmicPeer | undefined)[] {
    return this.notes.seats.map((seat, index) => {
      if (!seat) return undefined;
      return { ...seat, index, source: this.guestSources[index], box: this.tiles[index] };
    });
  }

  get singleLinkmicRoomInfo(): PeerInfo | undefined {
    const { info } = this.notes.seats[0] ?? {};
    return !this.isForSeveral && info?.roomNum ? info : undefined;
  }

  get singleLinkmicFansInfo(): PeerInfo | undefined {
    const { info } = this.notes.seats[0] ?? {};
    return !this.isForSeveral && !info?.roomNum ? info : undefined;
  }

  get isForSeveral(): boolean {
    return isForSeveral(this.linkmicType);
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
    this.tiles = layout.seats;
    const { seats } = this.notes;
    if (seats.length < this.seats) this.note({ seats: withRoomFor(seats, this.seats) });
  }

  updatePanelByOriginPreviewBox(box: DisplayBox): void {
    this.initPanelByOriginPreviewBox(box);
    this.showLinkmicPanel = true;
  }

  // the room

  setLinkmicRoomId(id: string): void {
    this.note({ contestRoom: id });
  }

  /** It is kept for who comes back after the program's death. */
  onChannelIdUpdate(id: string | undefined): void {
    if (id) localStore.set(StoreKey.LINK_MIC_LAST_CHANNELID, id);
    else localStore.delete(StoreKey.LINK_MIC_LAST_CHANNELID);
  }

  updateLinkmicType(type: LinkMicType | undefined): void {
    this.note({ type });
    this.stopPkStatusPolling();
  }

  clearLinkmicLayoutInfo(): void {
    this.guestSources = {};
    this.note({ entry: undefined, seats: [] });
  }

  resetPkData(): void {
    this.note({ game: undefined });
    this.stopPkStatusPolling();
  }

  /** Ends everything: nothing of one call may reach into the next, but for what the service has yet to hear. */
  clearLinkmicStatus(): void {
    if (this.linkmicScene && this.linkmicProjectionScene) {
      closeWindow(projection, { id: this.linkmicScene.id, type: ProjectionKind.LINKMIC });
      this.linkmicProjectionScene.release();
      this.linkmicProjectionScene = undefined;
    }
    this.linkmicScene?.release();
    for (const timer of Object.values(this.linkmicUserLeftTimerMap)) clearTimeout(timer);
    this.linkmicUserLeftTimerMap = {};
    this.showLinkmicPanel = false;
    this.onChannelIdUpdate(undefined);
    this.linkmicOriginScreenBox = NO_BOX;
    this.linkmicTranslatedPreviewBox = NO_BOX;
    this.linkmicDisplayBox = NO_BOX;
    this.linkmicSourceHeight = 0;
    this.linkmicScene = undefined;
    this.linkmicDisplay = undefined; // its element closes it
    this.guestSources = {};
    this.showPkResult = false;
    this.stopPkStatusPolling();
    const { peer, unreported } = this.notes;
    noteCall({ seats: [], peer, unreported });
  }

  // the seats

  indexOfUser(userId: unknown): number {
    return this.notes.seats.findIndex(
      (seat) => seat?.info && textOf(seat.info.userId) === textOf(userId),
    );
  }

  setSeat(index: number, changes: Partial<LinkmicPeer>): void {
    const { source, index: _, box: __, ...changed } = changes;
    if (changes.info) {
      // who comes back may be given another seat
      const old = this.indexOfUser(changes.info.userId);
      if (old !== index) this.onUserLeft(old);
    }
    if ("source" in changes) {
      const { [index]: ___, ...others } = this.guestSources;
      this.guestSources = source ? { ...others, [index]: source } : others;
    }
    const seats = [...withRoomFor(this.notes.seats, index + 1)];
    const empty = { muted: false, status: InviteState.NULL };
    seats[index] = {
      ...empty,
      ...seats[index],
      ...(changes.info && { hasLeft: false }),
      ...changed,
    };
    this.note({ seats });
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
    return this.notes.seats[this.indexOfUser(userId)]?.info?.userNick;
  }

  /** The others in the room can hear this host. */
  get multiLinkmicLocalVoiceEnabled(): boolean {
    return isMicrophoneOpen() && !this.isMutedByOther;
  }

  /** As another host wants it; it opens no microphone. */
  updateLocalVoiceEnabled(enabled: boolean): void {
    const before = this.multiLinkmicLocalVoiceEnabled;
    this.note({ isMutedByOther: !enabled });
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

  updatePkStatus(progress: PkProgress): void {
    this.note({ progress });
    if (this.isContestOn) return;
    for (const [index, seat] of this.notes.seats.entries())
      if (seat?.hasLeft) this.onUserLeft(index);
  }

  stopPkStatusPolling(): void {
    if (this.linkmicPkStatusPollingTimer === undefined) return;
    console.log("[linkmic]stopPkStatusPolling", this.linkmicPkStatusPollingTimer);
    clearInterval(this.linkmicPkStatusPollingTimer);
    this.linkmicPkStatusPollingTimer = undefined;
  }

  /** How a contest of several stands, until it is stopped. */
  pollingPkDetail(wish: PkPoll): void {
    pollGame(this, wish);
  }

  /** How a contest of two stands, from its first sign until its score is reported. */
  checkPollingPkStatus(): void {
    pollContest(this);
  }

  /** The end of a contest of two, once the service has closed it. */
  checkStopPkLinkmic(): void {
    judgeContest(this);
  }
}

export const ownId = () => textOf(localStore.get(StoreKey.LOGIN_ID));

const withRoomFor = (seats: CallNotes["seats"], count: number): CallNotes["seats"] => [
  ...seats,
  ...Array.from({ length: Math.max(0, count - seats.length) }, () => null),
];

/** The copies of a guest in the window that shows the call elsewhere: his picture and his name. */
export function projectedIds(userId: string): [picture: string, name: string] {
  const picture = `multi_linkmic_source_projection${userId}`;
  return [picture, `multi_linkmic_source_projection_anchorinfo${userId}`];
}

/** The windows that show the call elsewhere fit their pictures in anew. */
export function broadcastProjectionRelayout(): void {
  tellWindow(projection, IpcChannel.EVENT_PROJECTION_RELAYOUT, {});
}
