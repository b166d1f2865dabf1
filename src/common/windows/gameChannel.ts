/** How the workbench plays a game that was downloaded for it: main starts the program and ends it. */
export const GameChannel = {
  /** Takes `GameStart`, answers `StartedGame`; nothing when there is no such game. */
  START: "game:start",
  /** Takes the game's number. */
  END: "game:end",
  /** Answers the names of the programs that the game runs as, in the system's own words. */
  PROGRAMS: "game:programs",
  /** Told with the number of a game that has ended or could not begin. */
  ENDED: "game:ended",
} as const;
export type GameChannel = (typeof GameChannel)[keyof typeof GameChannel];

export interface GameStart {
  /** The folder that it was unpacked into. */
  filePath: string;
  appName: string;
  /** Its arguments, as one text. */
  command: string;
}
