import { LinkMicErrorCode } from "#common/linkmic/linkMicErrorCode.ts";

const noRoom = () => ({ ret: false, ret_code: LinkMicErrorCode.ROOM_NOT_INIT });

/** There is no room to link with others yet, and every operation says so. */
export const linkMicOperations = {
  LinkMicInitRoom: noRoom,
  LinkMicInviteUser: noRoom,
  LinkMicAnswerCall: noRoom,
  LinkMicCancelCall: noRoom,
  LinkMicIsInRoom: noRoom,
  LinkMicMuteSelf: noRoom,
  LinkMicMuteRemote: noRoom,
  LinkMicKickUser: noRoom,
  LinkMicLeaveRoom: noRoom,
  LinkMicReleaseRoom: noRoom,
  LinkMicReconnectRoom: noRoom,
  LinkMicRegisterVideoFrameSource: noRoom,
  LinkMicRemoveVideoFrameSource: noRoom,
  LinkMicUpdateUserTracksMask: noRoom,
  LinkMicUpdatePkInfo: noRoom,
  LinkMicUpdateLayout: noRoom,
};
