import { LinkMicType } from "#common/linkmic.ts";
import evenPicture from "#renderer/base/art/pk-even.svg";
import losePicture from "#renderer/base/art/pk-lose.svg";
import scorePicture from "#renderer/base/art/pk-score.svg";
import winPicture from "#renderer/base/art/pk-win.svg";

export const LINKMIC_TYPE_INFO = {
  [LinkMicType.BB]: { linkmicType: "BB", incomingModalTitle: "主播连线" },
  [LinkMicType.BC]: { linkmicType: "BC", incomingModalTitle: "主播连线" },
  [LinkMicType.BB_PK]: { linkmicType: "BB_PK", incomingModalTitle: "PK连麦" },
  [LinkMicType.BB_MULTI]: { linkmicType: "BB", incomingModalTitle: "多人连麦" },
  [LinkMicType.NULL]: { linkmicType: "", incomingModalTitle: "" },
  [LinkMicType.BB_MULTI_PK]: { linkmicType: "PK", incomingModalTitle: "多人PK邀请" },
} as const;

/** Of a contest of several hosts. */
export const PkStage = { END: -1, CREATED: 1, PREPARE: 2, IN_PROGRESS: 3 } as const;
export type PkStage = (typeof PkStage)[keyof typeof PkStage];

export const PkResult = { WIN: "WIN", EVEN: "EVEN", LOSE: "LOSE" } as const;
export type PkResult = (typeof PkResult)[keyof typeof PkResult];

/** Pictures of 300 x 300. */
export const PK_RESULT_ART: Readonly<Record<PkResult, { symbol: string; text: string }>> = {
  EVEN: { symbol: evenPicture, text: "再接再厉，本轮平局" },
  WIN: { symbol: winPicture, text: "恭喜本轮获胜" },
  LOSE: { symbol: losePicture, text: "再接再厉，本轮失败" },
};

/** Of a participant without a banner icon; 68 x 68. */
export const DEFAULT_PK_SCORE_ICON = scorePicture;
