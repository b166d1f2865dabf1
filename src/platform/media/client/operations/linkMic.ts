import type {
  LinkMicRole,
  LinkMicRoomMode,
  LinkMicTrackMode,
  LinkMicType,
} from "#common/linkmic.ts";
import { type Connection, settingsIn } from "#platform/media/client/nativeObject.ts";
import type { NativeSource } from "#platform/media/client/nativeSource.ts";
import type { Call, CallNotes } from "#platform/media/programme/call.ts";
import { GUEST_SETTING, type LinkMicRequest } from "#platform/media/protocol.ts";

const done = { ret: true, ret_code: 0 };

/**
 * Rooms in which hosts see and hear each other. The answers come at once; what follows comes by the
 * callbacks for room events and errors. Records are JSON texts. What begins or takes a call names the number
 * of the host's word on which it rests.
 */
export function linkMicOperations({ mirror }: Connection) {
  const tellHere = (part: Partial<Call>) =>
    mirror.report({ call: { ...mirror.state.running.call, ...part } });
  const ask = (request: LinkMicRequest) => {
    const outcome = mirror.ask("linkMic", request);
    tellHere({ room: outcome.room });
    return outcome;
  };
  const leave = (_code: number) => ask({ do: "leave" });

  return {
    /** What the page knows of the call: it is there for the next one. */
    NoteCall(notes: Omit<CallNotes, "change">) {
      const { change } = mirror.state.running.call.notes;
      const counted = { ...notes, change: change + 1 };
      tellHere({ notes: counted });
      mirror.tell("noteCall", counted);
    },

    /** Nothing beneath depends on it: a room's type comes with the room. */
    SetLinkMicType: (_type: LinkMicType) => done,
    LinkMicInitRoom: (
      type: LinkMicType,
      mode: LinkMicRoomMode,
      config: string,
      _mixMode: number,
      word: number,
    ) => ask({ do: "open", type, mode, config, word }),
    LinkMicReconnectRoom: (
      channel: string,
      _record: string,
      _type: LinkMicType,
      _mode: LinkMicRoomMode,
      _isHost: boolean,
      _config: string,
      _mixMode: number,
      word: number,
    ) => ask({ do: "back", channel, word }),
    LinkMicInviteUser: (user: string, _role: LinkMicRole, record: string, word: number) =>
      ask({ do: "invite", user, record: settingsIn(record), word }),
    LinkMicCancelCall: (user: string) => ask({ do: "cancel", user }),
    /** `taken`: which of his calls, and by which word; nothing for a refusal. */
    LinkMicAnswerCall: (
      user: string,
      accept: boolean,
      json: string,
      _mixMode: number,
      taken?: { readonly channel: string; readonly word: number },
    ) => {
      const record = settingsIn(json);
      return ask(
        accept && taken ? { do: "accept", user, record, ...taken } : { do: "refuse", user, record },
      );
    },
    LinkMicIsInRoom: () => ask({ do: "isInRoom" }),

    LinkMicMuteSelf: (muted: boolean) => ask({ do: "muteSelf", muted }),
    /** In a contest of several everybody chooses for himself whom he hears. */
    LinkMicMuteRemote: (user: string, muted: boolean, isContest: boolean) =>
      ask({ do: "mute", user: user, muted, isOnlyHere: isContest }),
    LinkMicUpdateUserTracksMask: (user: string, mask: LinkMicTrackMode) =>
      ask({ do: "mask", user: user, mask }),
    LinkMicKickUser: (user: string) => ask({ do: "kick", user: user }),
    LinkMicLeaveRoom: leave,
    LinkMicReleaseRoom: leave,

    /** From then on the source shows that guest; several may. */
    LinkMicRegisterVideoFrameSource: (user: string, source: NativeSource) => showIn(source, user),
    LinkMicRemoveVideoFrameSource: (_user: string, source?: NativeSource) => showIn(source, ""),
    /** Contests have their clock at the service, and pictures are laid out by their number. */
    LinkMicUpdatePkInfo: (_game: number, _status: number, _time: number, _rest: number) => done,
    LinkMicUpdateLayout: () => done,
  };
}

function showIn(source: NativeSource | undefined, user: string) {
  source?.change({ [GUEST_SETTING]: user });
  return done;
}
